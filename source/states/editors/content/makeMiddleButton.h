#pragma once

#include "core/core.h"

class KelvoUIButton;

// Its middle lies so far to the right of the screen's.
Ref<KelvoUIButton> makeMiddleButton(double distance, double y, const std::string& label,
                                    const Function<void()>& onClick);
