#pragma once

// Makes figures of many pieces known by name.
void registerAnimateClasses();
