#pragma once

// Registers the classes for films, so that scripts find them by name.
void registerVideoClasses();
