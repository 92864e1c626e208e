#include "openfl/display/DisplayObject.h"

#include "lime/app/Application.h"
#include "openfl/display/Bitmap.h"
#include "openfl/display/Stage.h"
#include "openfl/events/Event.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <numbers>

void Canvas::flush() {
    list.draw(target, {}, {0, 0, target.width, target.height});
    list.clear();
}

const Class& DisplayObject::classTable() {
    using Me = DisplayObject;
    static const Class& table = define<Me, EventDispatcher>("openfl.display.DisplayObject")
                                    .field("x", &Me::x)
                                    .field("y", &Me::y)
                                    .field("scaleX", &Me::scaleX)
                                    .field("scaleY", &Me::scaleY)
                                    .field("rotation", &Me::rotation)
                                    .field("alpha", &Me::alpha)
                                    .field("visible", &Me::visible)
                                    .field("name", &Me::name)
                                    .field("filters", &Me::filters)
                                    .property("width", &Me::width, &Me::set_width)
                                    .property("height", &Me::height, &Me::set_height)
                                    .property("parent", &Me::parent)
                                    .property("stage", &Me::stage)
                                    .method("__enterFrame", &Me::enterFrame);
    return table;
}

void DisplayObject::set_width(double width) {
    if (contentWidth() > 0) scaleX = width / contentWidth();
}

void DisplayObject::set_height(double height) {
    if (contentHeight() > 0) scaleY = height / contentHeight();
}

Ref<DisplayObjectContainer> DisplayObject::parent() const { return parent_.lock(); }

Ref<Stage> DisplayObject::stage() const {
    Ref<DisplayObject> top = const_cast<DisplayObject*>(this);
    while (const Ref<DisplayObject> above = top->parent()) top = above;
    return top.as<Stage>();
}

void DisplayObject::renderAt(Canvas& canvas, const Matrix& parent, float alpha) {
    alpha *= float(std::clamp(this->alpha, 0.0, 1.0));
    if (!visible || alpha <= 0) return;
    const double angle = rotation * std::numbers::pi / 180;
    const float cosine = float(std::cos(angle)), sine = float(std::sin(angle));
    const Matrix own =
        Matrix::scale(float(scaleX), float(scaleY)).then({cosine, sine, -sine, cosine, float(x), float(y)});
    render(canvas, own.then(parent), alpha);
}

void DisplayObject::dispatchStageEvent(const char* type) { dispatchEvent(make<Event>(type)); }

const Class& DisplayObjectContainer::classTable() {
    using Me = DisplayObjectContainer;
    static const Class& table = define<Me, DisplayObject>("openfl.display.DisplayObjectContainer")
                                    .method("addChild", &Me::addChild)
                                    .method("addChildAt", &Me::addChildAt)
                                    .method("removeChild", &Me::removeChild)
                                    .method("getChildIndex", &Me::getChildIndex)
                                    .method("getChildAt", &Me::getChildAt)
                                    .method("contains", &Me::contains)
                                    .property("numChildren", &Me::numChildren);
    return table;
}

Ref<DisplayObject> DisplayObjectContainer::addChildAt(Ref<DisplayObject> child, int index) {
    if (!child) throwNullReference();
    if (const Ref<DisplayObjectContainer> old = child->parent()) old->removeChild(child);
    children_.insert(std::clamp(index, 0, numChildren()), child);
    child->parent_ = Weak<DisplayObjectContainer>(this);
    if (stage()) child->dispatchStageEvent("addedToStage");
    return child;
}

Ref<DisplayObject> DisplayObjectContainer::removeChild(Ref<DisplayObject> child) {
    if (!child || !children_.contains(child)) return child;
    if (stage()) child->dispatchStageEvent("removedFromStage");
    children_.remove(child);
    child->parent_ = {};
    return child;
}

bool DisplayObjectContainer::contains(Ref<DisplayObject> child) const {
    for (; child; child = child->parent())
        if (child == this) return true;
    return false;
}

void DisplayObjectContainer::enterFrame(int milliseconds) {
    children_.walk([&](const Ref<DisplayObject>& child) { child->enterFrame(milliseconds); });
}

void DisplayObjectContainer::render(Canvas& canvas, const Matrix& place, float alpha) {
    children_.walk([&](const Ref<DisplayObject>& child) { child->renderAt(canvas, place, alpha); });
}

void DisplayObjectContainer::dispatchStageEvent(const char* type) {
    DisplayObject::dispatchStageEvent(type);
    children_.walk([&](const Ref<DisplayObject>& child) { child->dispatchStageEvent(type); });
}

double DisplayObjectContainer::contentWidth() const {
    double right = 0;
    for (const Ref<DisplayObject>& child : children_) right = std::max(right, child->x + child->width());
    return right;
}

double DisplayObjectContainer::contentHeight() const {
    double bottom = 0;
    for (const Ref<DisplayObject>& child : children_) bottom = std::max(bottom, child->y + child->height());
    return bottom;
}

const Class& Sprite::classTable() {
    static const Class& table = define<Sprite, DisplayObjectContainer>("openfl.display.Sprite")
                                    .constructor<>()
                                    .field("mouseEnabled", &Sprite::mouseEnabled)
                                    .field("mouseChildren", &Sprite::mouseChildren);
    return table;
}

const Class& Bitmap::classTable() {
    static const Class& table = define<Bitmap, DisplayObject>("openfl.display.Bitmap")
                                    .constructor<Ref<BitmapData>>({nullptr})
                                    .field("bitmapData", &Bitmap::bitmapData)
                                    .field("smoothing", &Bitmap::smoothing);
    return table;
}

void Bitmap::render(Canvas& canvas, const Matrix& place, float alpha) {
    Texture* texture = bitmapData ? bitmapData->texture() : nullptr;
    if (!texture) return;
    const float width = float(bitmapData->width()), height = float(bitmapData->height());
    const auto corner = [&](float u, float v) {
        return Corner{place.x(u * width, v * height), place.y(u * width, v * height), u, v};
    };
    canvas.list.quad({texture, nullptr, BlendMode::Normal, smoothing},
                     {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)}, {.alpha = alpha});
}

const Class& Stage::classTable() {
    static const Class& table = define<Stage, Sprite>("openfl.display.Stage")
                                    .readOnly("window", &Stage::window)
                                    .property("application", &Stage::application)
                                    .property("stageWidth", &Stage::stageWidth)
                                    .property("stageHeight", &Stage::stageHeight)
                                    .field("align", &Stage::align)
                                    .field("scaleMode", &Stage::scaleMode)
                                    .field("frameRate", &Stage::frameRate)
                                    .field("focus", &Stage::focus);
    return table;
}

Ref<Application> Stage::application() const { return Application::current; }

void Stage::draw() {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    Canvas canvas{{nullptr, stageWidth(), stageHeight()}, {}};
    render(canvas, {}, 1);
    canvas.flush();
}
