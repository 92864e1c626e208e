#pragma once

#include "core/Function.h"

// Saves the settings if the window is closed while this object exists. For screens that change settings.
class SaveOnClose {
public:
    SaveOnClose();
    ~SaveOnClose();
    SaveOnClose(const SaveOnClose&) = delete;

private:
    Function<void()> save_;
};
