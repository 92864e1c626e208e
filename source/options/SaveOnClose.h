#pragma once

#include "core/Function.h"

// Saves the settings if the window is closed while this object exists. Screens that change settings have one
// as a member.
class SaveOnClose {
public:
    SaveOnClose();
    ~SaveOnClose();
    SaveOnClose(const SaveOnClose&) = delete;

private:
    Function<void()> save_;
};
