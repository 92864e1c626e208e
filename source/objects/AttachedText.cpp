#include "objects/AttachedText.h"

const Class& AttachedText::classTable() {
    using Me = AttachedText;
    static const Class& table =
        define<Me, Alphabet>("objects.AttachedText")
            .constructor<std::optional<std::string>, double, double, bool, double>({"", 0, 0, false, 1})
            .field("offsetX", &Me::offsetX)
            .field("offsetY", &Me::offsetY)
            .field("sprTracker", &Me::sprTracker)
            .field("copyVisible", &Me::copyVisible)
            .field("copyAlpha", &Me::copyAlpha)
            .method("update", &Me::update);
    return table;
}

void AttachedText::init(const std::optional<std::string>& text, double offsetX, double offsetY, bool bold,
                        double scale) {
    Alphabet::init(0, 0, text, bold);
    setScale(scale);
    this->offsetX = offsetX;
    this->offsetY = offsetY;
}

void AttachedText::update(double elapsed) {
    if (sprTracker) {
        setPosition(sprTracker->x() + offsetX, sprTracker->y() + offsetY);
        if (copyVisible) set_visible(sprTracker->visible());
        if (copyAlpha) set_alpha(sprTracker->alpha());
    }
    Alphabet::update(elapsed);
}

void AttachedText::destroy() {
    sprTracker = nullptr;
    Alphabet::destroy();
}
