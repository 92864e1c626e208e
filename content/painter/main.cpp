// painter PROGRAM ASSETS STAMP
//
// Runs a drawing program, a Lua file, and writes its pictures below the folder ASSETS. STAMP is touched at
// the end, and STAMP.d lists the Lua files that were read, so that the build knows when to paint again.
#include "Atlas.h"
#include "Canvas.h"

#include <lua.hpp>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <stdexcept>

namespace {
std::string outputFolder;

std::string outputPath(lua_State* L) {
    return (std::filesystem::path(outputFolder) / luaL_checkstring(L, 1)).lexically_normal().string();
}

// save(name, canvas): one picture
int save(lua_State* L) {
    savePng(cairo_get_target(toCanvas(L, 2)), outputPath(L) + ".png");
    return 0;
}

// saveAtlas(name, { { frame name, canvas }, … })
int saveAtlas(lua_State* L) {
    luaL_checktype(L, 2, LUA_TTABLE);
    Atlas atlas;
    for (size_t i = 1; i <= lua_objlen(L, 2); i++) {
        lua_rawgeti(L, 2, static_cast<int>(i));
        lua_rawgeti(L, -1, 1);
        lua_rawgeti(L, -2, 2);
        atlas.add(luaL_checkstring(L, -2), cairo_get_target(toCanvas(L, -1)));
        lua_pop(L, 3);
    }
    atlas.save(outputPath(L));
    return 0;
}

// saveText(name with extension, text)
int saveText(lua_State* L) {
    const std::string path = outputPath(L);
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    if (!(std::ofstream(path) << luaL_checkstring(L, 2)).flush())
        throw std::runtime_error("cannot write " + path);
    return 0;
}

// Turns C++ errors into Lua errors, which name the line in the drawing program.
template<lua_CFunction Function> int guarded(lua_State* L) {
    std::string message;
    try {
        return Function(L);
    } catch (const std::exception& error) {
        message = error.what();
    }
    return luaL_error(L, "%s", message.c_str());
}

// Returns the path of a library. Libraries are in the folder lib/ beside the drawing program.
std::string library(const std::string& program, const std::string& name) {
    return (std::filesystem::path(program).parent_path() / "lib" / (name + ".lua")).string();
}

// Runs the drawing program. Returns an error message, or an empty text if there was no error.
std::string run(lua_State* L, const std::string& program) {
    luaL_openlibs(L);
    registerCanvas(L);
    lua_register(L, "save", guarded<save>);
    lua_register(L, "saveAtlas", guarded<saveAtlas>);
    lua_register(L, "saveText", guarded<saveText>);
    lua_getglobal(L, "package");
    lua_pushstring(L, library(program, "?").c_str());
    lua_setfield(L, -2, "path");
    lua_getglobal(L, "debug");
    lua_getfield(L, -1, "traceback");
    if (luaL_loadfile(L, program.c_str()) != 0 || lua_pcall(L, 0, 0, -2) != 0) return lua_tostring(L, -1);
    return "";
}

// Escapes the spaces in a path for the list of dependencies.
std::string escaped(const std::string& path) {
    std::string text;
    for (const char c : path) text += c == ' ' ? "\\ " : std::string(1, c);
    return text;
}

void writeStamp(lua_State* L, const std::string& program, const std::string& stamp) {
    std::ofstream dependencies(stamp + ".d");
    dependencies << escaped(stamp) << ": " << escaped(program);
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaded");
    for (lua_pushnil(L); lua_next(L, -2) != 0; lua_pop(L, 1)) {
        const std::string path = library(program, lua_tostring(L, -2));
        if (std::filesystem::exists(path)) dependencies << " " << escaped(path);
    }
    dependencies << "\n";
    std::ofstream(stamp) << "";
}
}

int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr << "usage: painter PROGRAM ASSETS STAMP\n";
        return 2;
    }
    outputFolder = arguments[2];
    lua_State* L = luaL_newstate();
    const std::string error = run(L, arguments[1]);
    if (!error.empty()) {
        std::cerr << error << "\n";
        return 1;
    }
    writeStamp(L, arguments[1], arguments[3]);
    lua_close(L);
    return 0;
}
