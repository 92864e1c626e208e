// Gives each test a game folder of its own, which is the current folder while the test runs.
#pragma once

#include "core/Files.h"
#include "core/core.h"
#include "openfl/utils/Assets.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

class GameFolder : public testing::Test {
protected:
    GameFolder() {
        std::string pattern = testing::TempDir() + "game-XXXXXX";
        folder_ = mkdtemp(pattern.data());
        std::filesystem::current_path(folder_);
    }
    ~GameFolder() override {
        std::filesystem::current_path(home_);
        std::filesystem::remove_all(folder_);
    }

    static void write(const std::string& path, const std::string& text = "text") {
        if (const std::size_t slash = path.rfind('/'); slash != path.npos)
            Files::createFolder(path.substr(0, slash));
        Files::write(path, text);
    }
    // Writes files and lists them as shipped with the game.
    static void ship(const std::vector<std::string>& paths) {
        std::string list;
        for (const std::string& path : paths) {
            write(path);
            const char* const type = path.ends_with(".png")   ? "IMAGE"
                                     : path.ends_with(".ogg") ? "SOUND"
                                                              : "TEXT";
            list += (list.empty() ? "" : ",") + ("{\"id\":\"" + path + "\",\"type\":\"") + type + "\"}";
        }
        write("manifest/default.json", "[" + list + "]");
        Assets::load();
    }

private:
    std::filesystem::path home_ = std::filesystem::current_path();
    std::string folder_;
};
