# Write two lists of the game's files. Run as a script, with GAME_DIR set.
# manifest/default.json: each file below assets/ with its type.
file(GLOB_RECURSE assets RELATIVE ${GAME_DIR} ${GAME_DIR}/assets/*)
list(SORT assets)
set(entries)
foreach(asset ${assets})
    if(asset MATCHES "\\.png$")
        set(type IMAGE)
    elseif(asset MATCHES "\\.ogg$")
        set(type SOUND)
    elseif(asset MATCHES "\\.ttf$")
        set(type FONT)
    else()
        set(type TEXT)
    endif()
    list(APPEND entries "    {\"id\": \"${asset}\", \"type\": \"${type}\"}")
endforeach()
list(JOIN entries ",\n" text)
set(text "[\n${text}\n]\n")

set(file ${GAME_DIR}/manifest/default.json)
if(EXISTS ${file})
    file(READ ${file} old)
endif()
if(NOT text STREQUAL "${old}")
    file(WRITE ${file} "${text}")
endif()

# manifest/built: how each file is now, so that an update knows which ones players have changed since.
execute_process(COMMAND sh -c "find assets plugins tweaks -type f -exec sha256sum {} + | sort -k 2 >manifest/built"
    WORKING_DIRECTORY ${GAME_DIR} COMMAND_ERROR_IS_FATAL ANY)
