/*
 * Draws a figure built from many textured pieces instead of one picture. loadAtlas() hands the
 * animation data to `anim` and joins the sprite maps into one frame collection; drawOn() and
 * extent() then ask `anim` for the pieces of the current frame and place or measure their corners.
 * `anim` caches those pieces, so new frames have to go through set_frames(), which drops them. No
 * piece shows until an atlas is loaded and an animation is played.
 */
#include "flxanimate/FlxAnimate.h"

#include "core/Files.h"
#include "core/Json.h"
#include "flixel/FlxCamera.h"
#include "flxanimate/frames/FlxAnimateFrames.h"

const Class& FlxAnimate::classTable() {
    static const Class& table =
        define<FlxAnimate, FlxSprite>("flxanimate.FlxAnimate")
            .constructor<double, double, std::optional<std::string>, Value>({0, 0, nullptr, nullptr})
            .method("loadAtlas", &FlxAnimate::loadAtlas)
            .field("anim", &FlxAnimate::anim)
            .field("showPivot", &FlxAnimate::showPivot);
    return table;
}

void FlxAnimate::init(double x, double y, const std::optional<std::string>& path, const Value& /*settings*/) {
    FlxSprite::init(x, y);
    if (path) loadAtlas(*path);
}

void FlxAnimate::loadAtlas(const std::string& folder) {
    // Dropping the old frames first leaves the figure with nothing to draw if one of the files
    // below throws.
    set_frames(nullptr);
    anim->_loadAtlas(parseJson(Files::readText(folder + "/Animation.json")));
    Ref<FlxAnimateFrames> frames;
    // Stops at the first gap after 0: with spritemap1, spritemap2 and spritemap4 in the folder,
    // the last isn't read.
    for (int i = 0; i < 100; ++i) {
        const std::string name = folder + "/spritemap" + (i > 0 ? std::to_string(i) : "");
        // Older exports have a single sprite map without a number; newer ones count from 1.
        if (!Files::exists(name + ".json")) {
            if (i > 0) break;
            continue;
        }
        const auto more = FlxAnimateFrames::fromSpriteMap(Files::readText(name + ".json"), name + ".png");
        if (frames)
            frames->addAtlas(more);
        else
            frames = more;
    }
    set_frames(frames);
    // Needs the `stageInstance` that _loadAtlas() has just made.
    origin.copyFrom(&anim->stageInstance->symbol->transformationPoint);
}

void FlxAnimate::set_frames(Ref<FlxFramesCollection> frames) {
    FlxSprite::set_frames(frames);
    // Cached pieces hold graphics and texture coordinates from the old frames.
    if (anim) anim->forgetPieces();
}

// Measures the corners before `scale` is applied, so setGraphicSize() can divide by the result.
// Corners from x = -20 to x = 30 give a width of 50.
FlxAnimate::Extent FlxAnimate::extent() const {
    const auto& pieces = anim ? anim->pieces(frames()) : std::vector<FlxAnim::Piece>();
    if (pieces.empty()) return {};
    float left = pieces[0].quad[0].x, right = left, top = pieces[0].quad[0].y, bottom = top;
    for (const FlxAnim::Piece& piece : pieces)
        for (const Corner& corner : piece.quad) {
            left = std::min(left, corner.x);
            right = std::max(right, corner.x);
            top = std::min(top, corner.y);
            bottom = std::max(bottom, corner.y);
        }
    return {right - left, bottom - top};
}

void FlxAnimate::setGraphicSize(double width, double height) {
    const Extent whole = extent();
    if ((width <= 0 && height <= 0) || whole.width == 0 || whole.height == 0) return;
    const double x = width / whole.width, y = height / whole.height;
    // A side that isn't positive follows the other's factor: a figure of 200 x 100 with width 50
    // and height 0 gets 0.25 for both.
    scale.set(width > 0 ? x : y, height > 0 ? y : x);
}

double FlxAnimate::width() const { return extent().width; }
double FlxAnimate::height() const { return extent().height; }

void FlxAnimate::update(double elapsed) {
    FlxSprite::update(elapsed);
    anim->update(elapsed);
}

void FlxAnimate::drawOn(FlxCamera& camera) {
    const Matrix sprite = matrixOn(camera);
    const auto pivotX = float(origin.x()), pivotY = float(origin.y());
    // The whole figure is mirrored about its pivot.
    const Matrix mirrored{flipX() ? -1.f : 1.f,    0, 0, flipY() ? -1.f : 1.f, flipX() ? 2 * pivotX : 0,
                          flipY() ? 2 * pivotY : 0};
    const Matrix placed = anim->curInstance ? anim->curInstance->matrix : Matrix();
    // Applied from left to right. With the pivot at 30, mirroring takes x = 10 to -10 + 60 = 50.
    const Matrix matrix = placed.then(mirrored).then(sprite);
    const Tint tint = tintOn(camera);
    for (const FlxAnim::Piece& piece : anim->pieces(frames())) {
        Texture* const texture = piece.graphic->texture();
        if (!texture) continue;
        // A copy, because the cached piece is used again for other cameras and later frames.
        DrawList::Quad quad = piece.quad;
        for (Corner& corner : quad)
            corner = {matrix.x(corner.x, corner.y), matrix.y(corner.x, corner.y), corner.u, corner.v};
        if (!camera.canSee(quad)) continue;
        const Look look{texture, shader.get(), blend().value_or(BlendMode::Normal),
                        antialiasing() || camera.antialiasing};
        camera.drawList().quad(look, quad, combined(piece.tint, tint));
    }
    if (!showPivot) return;
    // Mirroring leaves the pivot where it is, so the sprite's matrix alone finds it.
    const float x = sprite.x(pivotX, pivotY), y = sprite.y(pivotX, pivotY);
    constexpr float arm = 10, thickness = 2;
    camera.drawList().fill(x - arm, y - thickness / 2, 2 * arm, thickness, 0xFFFF3060);
    camera.drawList().fill(x - thickness / 2, y - arm, thickness, 2 * arm, 0xFFFF3060);
}

void FlxAnimate::destroy() {
    if (anim) anim->destroy();
    FlxSprite::destroy();
}
