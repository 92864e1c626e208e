// A figure made of many pieces, as animation tools export it. Its animations play symbols: see FlxSymbol.
#pragma once

#include "flixel/FlxSprite.h"
#include "flxanimate/animate/FlxAnim.h"

class FlxAnimate : public FlxSprite {
public:
    static const Class& classTable();
    // The path is a folder with "Animation.json" and sprite maps.
    void init(double x = 0, double y = 0, const std::optional<std::string>& path = {},
              const Value& settings = {});
    // Throws when Animation.json is missing or a file is broken; the figure is empty then.
    void loadAtlas(const std::string& folder);

    Ref<FlxAnim> anim = make<FlxAnim>();
    // Draws a mark at `origin`.
    bool showPivot = false;

    // The size of the current frame. It can't be set.
    double width() const override;
    double height() const override;
    void set_width(double) override {}
    void set_height(double) override {}
    void set_frames(Ref<FlxFramesCollection> frames) override;
    void setGraphicSize(double width = 0, double height = 0) override;
    // Does nothing, so that the pivot stays where it is.
    void updateHitbox() override {}
    bool isOnScreen(Ref<FlxCamera> camera = nullptr) override { return FlxObject::isOnScreen(camera); }

    void update(double elapsed) override;
    void destroy() override;

protected:
    void drawOn(FlxCamera& camera) override;

private:
    struct Extent {
        double width = 0, height = 0;
    };
    Extent extent() const;
};
