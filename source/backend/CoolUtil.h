// Small helpers for texts, numbers, colours and files.
#pragma once

#include "core/core.h"

class FlxSprite;
class FlxText;

class CoolUtil {
public:
    static const Class& classTable();

    static std::string trim(std::string_view text);
    // The trimmed lines of a text. Empty lines at both ends are left out.
    static List<std::string> listFromString(const std::string& text);
    // The same for a file. A missing file has no lines.
    static List<std::string> coolTextFile(const std::string& path);
    // Return a file's text, without its byte-order mark, and the names in a folder. If reading fails, they
    // log the error and return nothing, so that one bad file doesn't stop the rest.
    static std::string textOf(const std::string& path);
    static std::vector<std::string> namesIn(const std::string& folder);

    static double quantize(double number, double snap);
    static double floorDecimal(double value, int decimals);
    static List<int> numberArray(int max, int min = 0);
    static std::string capitalize(const std::string& text);

    // White if the text is no colour.
    static int colorFromString(const std::string& color);
    // The most frequent colour except black. Black if there is no other.
    static int dominantColor(const Ref<FlxSprite>& sprite);
    static void setTextBorderFromString(const Ref<FlxText>& text, const std::string& border);

    // Opens a web or mail address. Others are refused.
    static void browserLoad(const std::string& site);
    // Opens a folder in the system's file manager. Unless `absolute` is true, the path is relative to the
    // game's folder.
    static void openFolder(const std::string& folder, bool absolute = false);
    // The folder of the save slots.
    static std::string getSavePath();
};
