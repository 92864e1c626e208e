# Copies the files in content/files unchanged. That folder has the same layout as the game's folder.
file(GLOB_RECURSE FILES CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR}/files files/*)
set(COPIES)
foreach(file ${FILES})
    add_custom_command(OUTPUT ${GAME_DIR}/${file}
        COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_CURRENT_SOURCE_DIR}/files/${file} ${GAME_DIR}/${file}
        DEPENDS files/${file}
        COMMENT "Copying ${file}" VERBATIM)
    list(APPEND COPIES ${GAME_DIR}/${file})
endforeach()
add_custom_target(files DEPENDS ${COPIES})
add_dependencies(content files)
