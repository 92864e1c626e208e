# The lists of the game's files. They are made when all other files are there, so this file is included last.
get_target_property(PARTS content MANUALLY_ADDED_DEPENDENCIES)
add_custom_target(manifest
    COMMAND ${CMAKE_COMMAND} -DGAME_DIR=${GAME_DIR} -P ${CMAKE_CURRENT_SOURCE_DIR}/manifest-write.cmake
    COMMENT "Listing the assets" VERBATIM)
add_dependencies(manifest ${PARTS})
add_dependencies(content manifest)
