#pragma once

// Registers the classes of this folder, so that scripts can use them by name.
void registerOptionClasses();
