# The pictures: each drawing program in art/ is run again when it or a library that it reads is newer.
pkg_check_modules(PAINTER REQUIRED IMPORTED_TARGET cairo luajit)
add_executable(painter painter/main.cpp painter/Canvas.cpp painter/Atlas.cpp)
target_link_libraries(painter PkgConfig::PAINTER)

file(GLOB programs CONFIGURE_DEPENDS art/*.lua)
foreach(program ${programs})
    cmake_path(GET program STEM name)
    set(stamp ${CMAKE_CURRENT_BINARY_DIR}/art/${name}.painted)
    add_custom_command(OUTPUT ${stamp}
        COMMAND painter ${program} ${GAME_DIR}/assets/shared ${stamp}
        DEPENDS painter ${program} DEPFILE ${stamp}.d
        COMMENT "Painting ${name}" VERBATIM)
    list(APPEND paintings ${stamp})
endforeach()
file(MAKE_DIRECTORY ${CMAKE_CURRENT_BINARY_DIR}/art)
add_custom_target(art DEPENDS ${paintings})
add_dependencies(content art)
