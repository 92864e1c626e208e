// A picture with frames.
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

    // Pictures. All of these return the sprite, so that calls can be chained.
    // A graphic, bitmap or asset id, cut into equal cells when animated; null leaves the sprite as it is.
    virtual FlxSprite* loadGraphic(Value graphic, bool animated = false, int frameWidth = 0,
                                   int frameHeight = 0, bool unique = false,
                                   std::optional<std::string> key = {});
    virtual FlxSprite* makeGraphic(int width, int height, int color = -1, bool unique = false,
                                   std::optional<std::string> key = {});
    FlxSprite* loadGraphicFromSprite(Ref<FlxSprite> other);
    Ref<FlxFramesCollection> frames() const { return frames_; }
    // Shows the first frame, drops the animations, takes size and origin from it.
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

    // Replaceable by a subclass of it, before init() or later.
    Ref<FlxAnimationController> animation;
    Ref<FlxAnimationController> get_animation() const { return animation; }
    void set_animation(Ref<FlxAnimationController> controller);

    FlxPoint scale{this, 1, 1};
    // Subtracted from the position; not scaled.
    FlxPoint offset{this};
    // Centre of scaling and turning, in unscaled pixels of the frame.
    FlxPoint origin{this};
    ColorTransform colorTransform{this};
    void set_colorTransform(Ref<ColorTransform> transform);
    const ColorTransform* get_colorTransform() const { return &colorTransform; }

    double alpha() const { return alpha_; }
    virtual void set_alpha(double alpha);
    // Multiplies; the alpha byte is only kept.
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
    // In unscaled, unflipped pixels of the untrimmed frame; read at every draw.
    Ref<FlxRect> clipRect() const { return clipRect_; }
    virtual void set_clipRect(Ref<FlxRect> rect) { clipRect_ = rect; }

    // Writes `scale` only. One value ≤ 0 keeps the proportion.
    virtual void setGraphicSize(double width = 0, double height = 0);
    virtual void updateHitbox();
    void centerOffsets(bool adjustPosition = false);
    void centerOrigin();
    Ref<FlxPoint> getGraphicMidpoint(Ref<FlxPoint> result = nullptr) const;
    // The upright box round the drawn frame.
    Ref<FlxRect> getScreenBounds(Ref<FlxRect> result = nullptr, Ref<FlxCamera> camera = nullptr) const;
    bool pixelsOverlapPoint(Ref<FlxPoint> point, int alphaMask = 255, Ref<FlxCamera> camera = nullptr) const;
    FlxSprite* replaceColor(int from, int to);
    void stamp(Ref<FlxSprite> other, int x = 0, int y = 0);

    bool isOnScreen(Ref<FlxCamera> camera = nullptr) override;
    void update(double elapsed) override;
    void draw() override;
    void destroy() override;

protected:
    virtual void drawOn(FlxCamera& camera);
    // Scaling and turning about the origin, then the place on the camera's view.
    Matrix matrixOn(const FlxCamera& camera) const;
    // Adds one frame, standing at the matrix, to what the camera draws.
    void drawFrame(FlxCamera& camera, const FlxFrame& frame, const Matrix& matrix) const;
    // Colour multipliers of the sprite and the camera together.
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
