#include "display/SystemFonts.h"

#include <fontconfig/fontconfig.h>

// All fonts, the best match first. Leaves out a font if better fonts have all of its letters.
static const FcFontSet* sortedFonts() {
    FcPattern* wanted = FcPatternCreate();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    const FcFontSet* fonts = FcFontSort(nullptr, wanted, FcTrue, nullptr, &result);
    FcPatternDestroy(wanted);
    return fonts;
}

SystemFonts::File SystemFonts::with(char32_t code) {
    static const FcFontSet* const fonts = sortedFonts();
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        const FcPattern* font = fonts->fonts[i];
        FcCharSet* letters = nullptr;
        FcBool hasOutlines = FcFalse;
        FcChar8* path = nullptr;
        File file;
        if (FcPatternGetCharSet(font, FC_CHARSET, 0, &letters) == FcResultMatch &&
            FcCharSetHasChar(letters, code) &&
            FcPatternGetBool(font, FC_OUTLINE, 0, &hasOutlines) == FcResultMatch && hasOutlines &&
            FcPatternGetString(font, FC_FILE, 0, &path) == FcResultMatch &&
            FcPatternGetInteger(font, FC_INDEX, 0, &file.index) == FcResultMatch) {
            file.path = reinterpret_cast<const char*>(path);
            return file;
        }
    }
    return {};
}
