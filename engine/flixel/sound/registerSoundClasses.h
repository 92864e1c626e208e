#pragma once

// Registers the classes for sounds, so that scripts find them by name.
void registerSoundClasses();
