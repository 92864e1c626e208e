# Writes the lists of the game's files after all other files are built. Include this file last: PARTS holds
# only the dependencies that were added before.
get_target_property(PARTS content MANUALLY_ADDED_DEPENDENCIES)
add_custom_target(manifest
    COMMAND ${CMAKE_COMMAND} -DGAME_DIR=${GAME_DIR} -P ${CMAKE_CURRENT_SOURCE_DIR}/manifest-write.cmake
    COMMENT "Listing the assets" VERBATIM)
add_dependencies(manifest ${PARTS})
add_dependencies(content manifest)
