#pragma once

#include "core/Function.h"

// A screen that holds one of these keeps the settings that are changed on it when the window is closed.
class SaveOnClose {
public:
    SaveOnClose();
    ~SaveOnClose();
    SaveOnClose(const SaveOnClose&) = delete;

private:
    Function<void()> save_;
};
