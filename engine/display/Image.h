// A picture in memory: rows of 0xAARRGGBB pixels, not premultiplied by alpha. Any thread may use it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Image {
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
};

// Reads a PNG or JPEG file, whatever its name says. Throws an Error with the file's name when it is missing
// or broken.
Image loadImage(const std::string& path);
void savePng(const Image& image, const std::string& path);
