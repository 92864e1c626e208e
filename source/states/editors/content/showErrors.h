#pragma once

#include <functional>
#include <string>

// Keeps an editor open until it is left: whatever its callbacks, keys and dialogs throw is shown as "Error: "
// and the message. What returns in every frame is shown once.
void showErrors(std::function<void(const std::string& message)> show);
