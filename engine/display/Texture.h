// A picture on the graphics card, its colours multiplied by alpha. With `target` one can draw into it.
#pragma once

#include "core/core.h"
#include "display/Image.h"

class Texture final : public Object {
public:
    static int largestSide(); // that the card takes, in pixels
    // Larger than the card allows: stored reduced. Width and height stay those of the picture.
    explicit Texture(const Image& image);
    Texture(int width, int height); // an empty one to draw into
    ~Texture() override;

    void upload(const Image& image);
    // A part of it, which must lie inside.
    void upload(const Image& part, int x, int y);
    Image read() const; // straight alpha again

    int width() const { return width_; }
    int height() const { return height_; }
    unsigned id() const { return id_; }
    // The frame buffer that draws into this texture.
    unsigned target() const { return target_; }
    // The texture must be bound.
    void setSmooth(bool smooth);

    static const Ref<Texture>& white();

private:
    void create();
    int width_, height_;
    int storedWidth_, storedHeight_;
    unsigned id_ = 0, target_ = 0;
    bool smooth_ = false;
};
