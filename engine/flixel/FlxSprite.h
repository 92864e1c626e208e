// An object with a picture, which may have several frames for animations.
#pragma once

#include "display/BlendMode.h"
#include "display/DrawList.h"
#include "flixel/FlxObject.h"
#include "flixel/animation/FlxAnimationController.h"
#include "flixel/graphics/frames/FlxFramesCollection.h"
#include "flixel/math/FlxRect.h"
#include "openfl/geom/ColorTransform.h"

class FlxSprite : public FlxObject {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, Value graphic = {});
    ~FlxSprite() override;

    // Pictures. The first three functions return the sprite, so that calls can be chained.
    // loadGraphic() takes a graphic, a bitmap or the path of a file, and cuts the picture into frames of the
    // given size. Without a size, the frames are squares if `animated` is true; otherwise the whole picture
    // is one frame. If there is no picture, the sprite stays as it is.
    virtual FlxSprite* loadGraphic(Value graphic, bool animated = false, int frameWidth = 0,
                                   int frameHeight = 0, bool unique = false,
                                   std::optional<std::string> key = {});
    virtual FlxSprite* makeGraphic(int width, int height, int color = -1, bool unique = false,
                                   std::optional<std::string> key = {});
    FlxSprite* loadGraphicFromSprite(Ref<FlxSprite> other);
    Ref<FlxFramesCollection> frames() const { return frames_; }
    // Shows the first of the new frames, takes size and origin from it, and removes all animations.
    virtual void set_frames(Ref<FlxFramesCollection> frames);
    Ref<FlxFrame> frame() const { return frame_; }
    virtual void set_frame(Ref<FlxFrame> frame);
    Ref<FlxGraphic> graphic() const;
    void set_graphic(Ref<FlxGraphic> graphic);
    Ref<BitmapData> pixels() const;
    void set_pixels(Ref<BitmapData> pixels);
    int frameWidth() const { return frame_ ? int(frame_->sourceWidth) : 0; }
    int frameHeight() const { return frame_ ? int(frame_->sourceHeight) : 0; }
    int numFrames() const { return frames_ ? frames_->numFrames() : 0; }

    // May be replaced by an object of a derived class, before init() or later.
    Ref<FlxAnimationController> animation;
    Ref<FlxAnimationController> get_animation() const { return animation; }
    void set_animation(Ref<FlxAnimationController> controller);

    FlxPoint scale{this, 1, 1};
    // Moves the picture relative to the hit box, by this many game pixels to the left and upwards.
    FlxPoint offset{this};
    // The centre of scaling and rotation, in unscaled pixels of the frame.
    FlxPoint origin{this};
    ColorTransform colorTransform{this};
    void set_colorTransform(Ref<ColorTransform> transform);
    const ColorTransform* get_colorTransform() const { return &colorTransform; }

    double alpha() const { return alpha_; }
    virtual void set_alpha(double alpha);
    // The picture's colours are multiplied by this colour, whose alpha is stored, but has no effect.
    int color() const { return color_; }
    virtual void set_color(int color);
    void setColorTransform(double redMultiplier = 1, double greenMultiplier = 1, double blueMultiplier = 1,
                           double alphaMultiplier = 1, double redOffset = 0, double greenOffset = 0,
                           double blueOffset = 0, double alphaOffset = 0);
    bool flipX() const { return flipX_; }
    virtual void set_flipX(bool flip) { flipX_ = flip; }
    bool flipY() const { return flipY_; }
    virtual void set_flipY(bool flip) { flipY_ = flip; }
    bool antialiasing() const { return antialiasing_; }
    virtual void set_antialiasing(bool smooth) { antialiasing_ = smooth; }
    std::optional<BlendMode> blend() const { return blend_; }
    virtual void set_blend(std::optional<BlendMode> blend) { blend_ = blend; }
    Ref<Shading> shader;
    // Only this part of the frame is drawn. It is in pixels of the frame, before trimming, scaling and
    // flipping. The rectangle is read at every draw, so scripts may change it.
    Ref<FlxRect> clipRect() const { return clipRect_; }
    virtual void set_clipRect(Ref<FlxRect> rect) { clipRect_ = rect; }

    // Sets `scale` so that the frame appears in this size. If one of the values is 0 or less, the proportions
    // stay. Call updateHitbox() afterwards to adapt the hit box.
    virtual void setGraphicSize(double width = 0, double height = 0);
    virtual void updateHitbox();
    void centerOffsets(bool adjustPosition = false);
    void centerOrigin();
    Ref<FlxPoint> getGraphicMidpoint(Ref<FlxPoint> result = nullptr) const;
    // The box around the scaled and rotated frame, in pixels from the top left corner of the camera's view at
    // zoom 1.
    Ref<FlxRect> getScreenBounds(Ref<FlxRect> result = nullptr, Ref<FlxCamera> camera = nullptr) const;
    // Returns whether the pixel at a position in the world has an alpha of at least `alphaMask`, 0 to 255.
    bool pixelsOverlapPoint(Ref<FlxPoint> point, int alphaMask = 255, Ref<FlxCamera> camera = nullptr) const;
    // These two functions change the bitmap itself, which other sprites may share. stamp() draws the current
    // frame of `other` on it.
    FlxSprite* replaceColor(int from, int to);
    void stamp(Ref<FlxSprite> other, int x = 0, int y = 0);

    bool isOnScreen(Ref<FlxCamera> camera = nullptr) override;
    void update(double elapsed) override;
    void draw() override;
    void destroy() override;

protected:
    virtual void drawOn(FlxCamera& camera);
    // Transforms pixels of the frame to the camera's view: scales and rotates around `origin`, then moves.
    Matrix matrixOn(const FlxCamera& camera) const;
    // Adds a frame to what the camera draws, transformed by the matrix.
    void drawFrame(FlxCamera& camera, const FlxFrame& frame, const Matrix& matrix) const;
    // The colour transforms of the sprite and the camera combined.
    Tint tintOn(const FlxCamera& camera) const;

private:
    Ref<FlxFramesCollection> frames_;
    Ref<FlxFrame> frame_;
    Ref<FlxRect> clipRect_;
    double alpha_ = 1;
    int color_ = -1;
    std::optional<BlendMode> blend_;
    bool flipX_ = false, flipY_ = false, antialiasing_ = false;
};
