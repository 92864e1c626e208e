#include "hxvlc/flixel/FlxVideoSprite.h"

#include "flixel/FlxCamera.h"

const Class& FlxVideoSprite::classTable() {
    using Me = FlxVideoSprite;
    static const Class& table =
        define<Me, FlxSprite>("hxvlc.flixel.FlxVideoSprite")
            .constructor<double, double>({0, 0})
            .readOnly("bitmap", &Me::bitmap)
            .property("autoPause", &Me::autoPause, &Me::set_autoPause)
            .property("autoVolumeHandle", &Me::autoVolumeHandle, &Me::set_autoVolumeHandle)
            .method("load", &Me::load, {nullptr})
            .method("play", &Me::play)
            .method("pause", &Me::pause)
            .method("resume", &Me::resume)
            .method("togglePaused", &Me::togglePaused)
            .method("stop", &Me::stop);
    return table;
}

void FlxVideoSprite::init(double x, double y) {
    bitmap = make<Video>();
    FlxSprite::init(x, y);
    // Added before all other listeners, so that the sprite already has the film's size when they are called.
    bitmap->onFormatSetup.add([sprite = Weak<FlxVideoSprite>(this)] {
        if (const Ref<FlxVideoSprite> target = sprite.lock()) target->set_pixels(target->bitmap->bitmapData);
    });
}

void FlxVideoSprite::destroy() {
    bitmap->destroy();
    FlxSprite::destroy();
}
