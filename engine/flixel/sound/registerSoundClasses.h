#pragma once

// Makes sounds known by name.
void registerSoundClasses();
