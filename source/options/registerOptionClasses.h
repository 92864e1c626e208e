#pragma once

// Registers the classes of this folder, so that scripts and files can use them by name.
void registerOptionClasses();
