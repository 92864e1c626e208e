// Registers the classes of the display list and the application, so that scripts find them by name.
#pragma once

void registerDisplayClasses();
