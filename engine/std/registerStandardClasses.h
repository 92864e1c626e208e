#pragma once

// Makes known by name what scripts find everywhere: texts, lists and maps, numbers, files, points and
// colours.
void registerStandardClasses();
