// Destroys an object if there is one, and returns null: `sprite = FlxDestroyUtil::destroy(sprite);`
#pragma once

#include "core/core.h"

struct FlxDestroyUtil {
    static const Class& classTable();

    template<class T> static std::nullptr_t destroy(const Ref<T>& object) {
        if (object) object->destroy();
        return nullptr;
    }
};
