#include "openfl/filters/ShaderFilter.h"

const Class& ShaderFilter::classTable() {
    static const Class& table = define<ShaderFilter, BitmapFilter>("openfl.filters.ShaderFilter")
                                    .constructor<Ref<Shading>>()
                                    .field("shader", &ShaderFilter::shader);
    return table;
}
