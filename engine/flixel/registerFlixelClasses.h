#pragma once

// Registers the framework's classes, so that scripts find them by name.
void registerFlixelClasses();
