// Makes the display list and the application known by name.
#pragma once

void registerDisplayClasses();
