// Holds display objects. Later ones are drawn on top.
#pragma once

#include "openfl/display/DisplayObject.h"

class DisplayObjectContainer : public DisplayObject {
public:
    static const Class& classTable();

    Ref<DisplayObject> addChild(Ref<DisplayObject> child) { return addChildAt(child, numChildren()); }
    // Removes the child from its old parent first.
    virtual Ref<DisplayObject> addChildAt(Ref<DisplayObject> child, int index);
    virtual Ref<DisplayObject> removeChild(Ref<DisplayObject> child);
    int getChildIndex(Ref<DisplayObject> child) const { return int(children_.indexOf(child)); }
    Ref<DisplayObject> getChildAt(int index) const { return children_[index]; }
    bool contains(Ref<DisplayObject> child) const;
    int numChildren() const { return int(children_.size()); }

    void enterFrame(int milliseconds) override;
    void render(Canvas& canvas, const Matrix& place, float alpha) override;
    void dispatchStageEvent(const char* type) override;

protected:
    double contentWidth() const override;
    double contentHeight() const override;

private:
    List<Ref<DisplayObject>> children_;
};
