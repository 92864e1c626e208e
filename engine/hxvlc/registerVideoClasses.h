#pragma once

// Makes films known by name.
void registerVideoClasses();
