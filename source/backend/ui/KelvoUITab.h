// A tab of a KelvoUIBox, with its page.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/text/FlxText.h"

class KelvoUIBox;

class KelvoUITab final : public FlxSprite {
public:
    static const Class& classTable();
    void init(const std::optional<std::string>& name);

    const std::optional<std::string>& name() const { return name_; }
    std::optional<std::string> set_name(const std::optional<std::string>& name);
    Ref<FlxText> text;
    // The page. Its sprites are placed relative to its upper left corner, which is below the tabs.
    Ref<FlxSpriteGroup> menu;

    void resize(int width, int height);
    void updateMenu(const KelvoUIBox& box, double elapsed);
    void drawMenu(const KelvoUIBox& box);

    void draw() override;
    void set_cameras(CameraList cameras) override;
    void destroy() override;

private:
    void placeMenu(const KelvoUIBox& box);
    std::optional<std::string> name_;
};
