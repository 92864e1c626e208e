#include "display/BitmapFilter.h"

const Class& BitmapFilter::classTable() {
    static const Class& table = define<BitmapFilter, Object>("openfl.filters.BitmapFilter");
    return table;
}
