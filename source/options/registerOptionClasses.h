#pragma once

// Lets scripts and files know the package's classes by name.
void registerOptionClasses();
