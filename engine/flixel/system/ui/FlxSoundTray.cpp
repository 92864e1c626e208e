#include "flixel/system/ui/FlxSoundTray.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double DURATION = 1.2, SLIDE = 0.12;        // seconds
constexpr float WIDTH = 216, HEIGHT = 50, CORNER = 8; // in a window 720 pixels high
constexpr std::uint32_t PANEL = 0xFF14121E, LIT = 0xFFFFFFFF, DIM = 0xFF4A465C, MUTED = 0xFFFF5C73;

}

void FlxSoundTray::show(double volume) {
    volume_ = volume;
    if (!visible()) shown_ = 0;
    left_ = DURATION;
}

void FlxSoundTray::update(double elapsed) {
    shown_ += elapsed;
    left_ = std::max(0., left_ - elapsed);
}

void FlxSoundTray::draw(const Target& window) {
    if (!visible()) return;
    DrawList list;
    list.fill(0, 0, WIDTH, HEIGHT - CORNER, PANEL, 0.85f);
    for (float row = 0; row < CORNER; ++row) {
        const float inset = std::round(CORNER - std::sqrt(CORNER * CORNER - row * row));
        list.fill(inset, HEIGHT - CORNER + row, WIDTH - 2 * inset, 1, PANEL, 0.85f);
    }

    // A loudspeaker: a box and a cone that opens to the right.
    const std::uint32_t speaker = volume_ > 0 ? LIT : MUTED;
    const float middle = HEIGHT / 2;
    list.fill(18, middle - 5, 7, 10, speaker);
    for (int i = 0; i < 9; ++i) {
        const float half = 5 + float(i);
        list.fill(25 + float(i), middle - half, 1, 2 * half, speaker);
    }

    const int lit = int(std::lround(volume_ * 10));
    for (int i = 0; i < 10; ++i) {
        const float height = 8 + 2 * float(i);
        list.fill(52 + 15 * float(i), middle + 13 - height, 10, height, i < lit ? LIT : DIM);
    }

    const float scale = std::max(2.f, std::round(float(window.height) / 360)) / 2;
    const float out = float(1 - std::min({1., shown_ / SLIDE, left_ / SLIDE}));
    const float x = std::round((float(window.width) - WIDTH * scale) / 2);
    list.draw(window, Matrix::scale(scale, scale).then(Matrix::move(x, std::round(-out * HEIGHT * scale))),
              {0, 0, window.width, window.height});
}
