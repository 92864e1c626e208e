// A picture on the display list.
#pragma once

#include "openfl/display/BitmapData.h"
#include "openfl/display/DisplayObject.h"

class Bitmap final : public DisplayObject {
public:
    static const Class& classTable();
    void init(Ref<BitmapData> bitmapData = nullptr) { this->bitmapData = bitmapData; }

    Ref<BitmapData> bitmapData;
    bool smoothing = false;
    void render(Canvas& canvas, const Matrix& place, float alpha) override;

protected:
    double contentWidth() const override { return bitmapData ? bitmapData->width() : 0; }
    double contentHeight() const override { return bitmapData ? bitmapData->height() : 0; }
};
