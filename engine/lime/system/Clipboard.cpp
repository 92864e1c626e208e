#include "lime/system/Clipboard.h"

#include "core/Unicode.h"
#include "core/core.h"

#include <SDL2/SDL_clipboard.h>
#include <SDL2/SDL_stdinc.h>

const Class& Clipboard::classTable() {
    static const Class& table = define<Clipboard>("lime.system.Clipboard")
                                    .staticProperty("text", &Clipboard::text, &Clipboard::set_text);
    return table;
}

std::string Clipboard::text() {
    char* const copied = SDL_GetClipboardText();
    std::string text = copied ? copied : "";
    SDL_free(copied);
    return validUtf8(std::move(text));
}

void Clipboard::set_text(const std::string& text) { SDL_SetClipboardText(text.c_str()); }
