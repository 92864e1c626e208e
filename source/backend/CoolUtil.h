// Small helpers for texts, numbers, colours and files.
#pragma once

#include "core/core.h"

class FlxSprite;
class FlxText;

class CoolUtil {
public:
    static const Class& classTable();

    static std::string trim(std::string_view text);
    // Returns the trimmed lines of a text, without empty lines at both ends.
    static List<std::string> listFromString(const std::string& text);
    // Returns the trimmed lines of a text file, or an empty list if the file is missing.
    static List<std::string> coolTextFile(const std::string& path);
    // Returns a file's text, without its byte-order mark. If reading fails, logs the error and returns "", so
    // that one bad file doesn't stop the rest.
    static std::string textOf(const std::string& path);
    // Returns the names of the files and folders in a folder, except hidden files and conflict copies of
    // synchronised folders. If reading fails, logs the error and returns an empty list.
    static std::vector<std::string> namesIn(const std::string& folder);

    // Rounds to the nearest multiple of 1 / `snap`.
    static double quantize(double number, double snap);
    static double floorDecimal(double value, int decimals);
    // Returns the integers from `min` to `max` - 1.
    static List<int> numberArray(int max, int min = 0);
    static std::string capitalize(const std::string& text);

    // Returns white if the text isn't a colour.
    static int colorFromString(const std::string& color);
    // Returns the most frequent colour except black, or black if there is no other.
    static int dominantColor(const Ref<FlxSprite>& sprite);
    static void setTextBorderFromString(const Ref<FlxText>& text, const std::string& border);

    // Opens a web or mail address. Other addresses, such as files, are refused.
    static void browserLoad(const std::string& site);
    // Opens a folder in the system's file manager. Unless `absolute` is true, the path is relative to the
    // game's folder.
    static void openFolder(const std::string& folder, bool absolute = false);
    // Returns the folder of the save slots, as FlxSave::bind() takes it.
    static std::string getSavePath();
};
