// Small helpers for texts, numbers, colours and files.
#pragma once

#include "core/core.h"

class FlxSprite;
class FlxText;

class CoolUtil {
public:
    static const Class& classTable();

    static std::string trim(std::string_view text);
    // A text's lines, trimmed; empty ones in the middle stay.
    static List<std::string> listFromString(const std::string& text);
    // The same of a file; a missing one has no lines.
    static List<std::string> coolTextFile(const std::string& path);
    // A file's text without its byte-order mark, and the names in a folder. What can't be read is empty and
    // named in the log, so that one bad file costs no more than itself.
    static std::string textOf(const std::string& path);
    static std::vector<std::string> namesIn(const std::string& folder);

    static double quantize(double number, double snap);
    static double floorDecimal(double value, int decimals);
    static List<int> numberArray(int max, int min = 0);
    static std::string capitalize(const std::string& text);

    // White for what is no colour.
    static int colorFromString(const std::string& color);
    // The most frequent colour but black.
    static int dominantColor(const Ref<FlxSprite>& sprite);
    static void setTextBorderFromString(const Ref<FlxText>& text, const std::string& border);

    // Web and mail addresses only.
    static void browserLoad(const std::string& site);
    // In the system's file manager. `absolute`: not below the game's folder.
    static void openFolder(const std::string& folder, bool absolute = false);
    // The folder of the save slots.
    static std::string getSavePath();
};
