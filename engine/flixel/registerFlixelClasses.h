#pragma once

// Registers the classes for states, sprites, texts, input and tweens, so that scripts find them by name.
void registerFlixelClasses();
