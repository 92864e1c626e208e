#include "shaders/registerShaderClasses.h"

#include "shaders/RGBShaderReference.h"

void registerShaderClasses() { registerClasses<RGBPalette, RGBPaletteShader, RGBShaderReference>(); }
