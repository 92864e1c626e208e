#pragma once

// Registers the classes for figures made of many pieces, so that scripts find them by name.
void registerAnimateClasses();
