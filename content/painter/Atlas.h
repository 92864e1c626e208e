#pragma once

#include <cairo.h>

#include <string>
#include <vector>

// Collects frames, cuts off their transparent borders and packs them into one picture with a list of
// rectangles. Frames with identical pixels share a rectangle.
class Atlas {
public:
    void add(const std::string& name, cairo_surface_t* picture);

    // Writes `path`.png and `path`.xml.
    void save(const std::string& path);

private:
    struct Piece {
        std::vector<unsigned> pixels;
        int width, height;
        int x = 0, y = 0;
        bool isSolid(int row) const;
    };
    struct Frame {
        std::string name;
        size_t piece;
        int left, top;     // widths of the transparent borders that were cut off there
        int width, height; // before the borders were cut off
    };

    std::vector<Piece> pieces;
    std::vector<Frame> frames;

    int pack(int width);
};

// Writes a cairo surface as a PNG file. Creates the folder if it doesn't exist.
void savePng(cairo_surface_t* picture, const std::string& path);
