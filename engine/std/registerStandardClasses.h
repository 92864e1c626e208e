#pragma once

// Registers the classes that scripts use everywhere, such as texts, lists, numbers, files, points and
// colours, so that scripts find them by name.
void registerStandardClasses();
