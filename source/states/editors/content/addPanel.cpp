/*
 * Puts panels, texts and other sprites in a fixed place over an editor's scene. addPanel() goes
 * through addToHud(), which picks the camera at the moment of the call, so an editor that wants a
 * HUD camera must call addHudCamera() before it adds such parts.
 */
#include "states/editors/content/addPanel.h"

#include "backend/ui/KelvoUIBox.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/util/FlxColor.h"

Ref<FlxCamera> addHudCamera() {
    const auto camera = make<FlxCamera>();
    camera->bgColor = FlxColor::TRANSPARENT;
    // With false, the camera isn't a default one, so sprites that choose no camera stay on the
    // scene's camera.
    FlxG::cameras->add(camera, false);
    return camera;
}

void addToHud(FlxState& editor, const Ref<FlxSprite>& part) {
    part->scrollFactor.set(0, 0);
    // The last camera in the list counts as the HUD camera. With a single camera, the part keeps
    // its default, and the scroll factor of 0 alone holds it in place.
    if (FlxG::cameras->list.size() > 1) part->set_cameras({FlxG::cameras->list.back()});
    editor.add(part);
}

Ref<KelvoUIBox> addPanel(FlxState& editor, double x, double y, int width, int height,
                         const List<std::string>& tabs) {
    const auto panel = make<KelvoUIBox>(x, y, width, height, tabs);
    addToHud(editor, panel);
    return panel;
}
