# Makes the sounds, the music and the songs from their scores.
pkg_check_modules(VORBIS REQUIRED IMPORTED_TARGET vorbisenc vorbis ogg)
find_package(Threads REQUIRED)
file(GLOB sources CONFIGURE_DEPENDS band/*.cpp)
list(FILTER sources EXCLUDE REGEX /main.cpp$)
add_library(music STATIC ${sources})
target_include_directories(music INTERFACE ${CMAKE_CURRENT_SOURCE_DIR})
target_link_libraries(music PUBLIC PkgConfig::VORBIS Threads::Threads)
add_executable(band band/main.cpp)
target_link_libraries(band PRIVATE music)

set(RECORDINGS)

# add_song(SONGS DATA NAME SCORE...): puts the sound files into SONGS/NAME and the charts into DATA/NAME. Both
# folders are relative to GAME_DIR. Several scores are read as one text, so the second can change the first.
function(add_song songs data name)
    set(scores ${ARGN})
    list(TRANSFORM scores PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/scores/)
    set(sounds ${GAME_DIR}/${songs}/${name})
    set(charts ${GAME_DIR}/${data}/${name})
    set(files ${sounds}/Inst.ogg ${sounds}/Voices-Player.ogg ${sounds}/Voices-Opponent.ogg
        ${charts}/${name}-easy.json ${charts}/${name}.json ${charts}/${name}-hard.json)
    add_custom_command(OUTPUT ${files}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${sounds} ${charts}
        COMMAND band song ${sounds} ${charts} ${scores}
        DEPENDS band ${scores}
        COMMENT "Playing ${name}" VERBATIM)
    set(RECORDINGS ${RECORDINGS} ${files} PARENT_SCOPE)
endfunction()

# add_recordings(KIND SCORES FOLDER): makes a sound file in assets/shared/FOLDER from each score in the folder
# SCORES. KIND is "loop" or "sound".
function(add_recordings kind scores folder)
    file(GLOB files CONFIGURE_DEPENDS ${scores}/*.score)
    foreach(score ${files})
        cmake_path(GET score STEM name)
        set(file ${GAME_DIR}/assets/shared/${folder}/${name}.ogg)
        add_custom_command(OUTPUT ${file}
            COMMAND ${CMAKE_COMMAND} -E make_directory ${GAME_DIR}/assets/shared/${folder}
            COMMAND band ${kind} ${file} ${score}
            DEPENDS band ${score}
            COMMENT "Playing ${name}" VERBATIM)
        list(APPEND RECORDINGS ${file})
    endforeach()
    set(RECORDINGS ${RECORDINGS} PARENT_SCOPE)
endfunction()

add_recordings(sound sounds sounds)
add_recordings(loop scores/loops music)
foreach(song low-tide-hello rope-and-kettle fog-horn-race)
    add_song(tweaks/tweak1/songs tweaks/tweak1/data ${song} ${song}.score)
endforeach()
add_song(tweaks/tweak1/songs tweaks/tweak1/data dezozuv-edoda low-tide-hello.score dezozuv-edoda.score)
add_song(tweaks/tweak1/songs tweaks/tweak1/data rirazod-azari fog-horn-race.score rirazod-azari.score)
add_song(assets/songs assets/shared/data test test.score)

add_custom_target(recordings DEPENDS ${RECORDINGS})
add_dependencies(content recordings)
