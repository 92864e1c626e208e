#pragma once

// Makes the framework's classes known by name.
void registerFlixelClasses();
