#pragma once

// Registers the classes that scripts use everywhere, so that they are found by name: texts, lists, maps,
// numbers, files, points and colours.
void registerStandardClasses();
