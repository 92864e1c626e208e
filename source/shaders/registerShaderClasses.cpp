#include "shaders/registerShaderClasses.h"

#include "shaders/ColorSwap.h"
#include "shaders/RGBShaderReference.h"

void registerShaderClasses() {
    registerClasses<RGBPalette, RGBPaletteShader, RGBShaderReference, ColorSwap, ColorSwapShader>();
}
