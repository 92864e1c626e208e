#pragma once

#include "core/core.h"

class KelvoUIButton;

// Creates a button whose middle is `distance` pixels to the right of the screen's middle.
Ref<KelvoUIButton> makeMiddleButton(double distance, double y, const std::string& label,
                                    const Function<void()>& onClick);
