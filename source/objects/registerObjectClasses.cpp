#include "objects/registerObjectClasses.h"

#include "objects/Note.h"
#include "objects/NoteSplash.h"
#include "objects/StrumNote.h"

void registerObjectClasses() {
    registerClasses<Note, StrumNote, NoteSplash, PixelSplashShaderRef, PixelSplashShader>();
}
