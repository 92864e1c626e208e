#include "objects/TypedAlphabet.h"

#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/sound/SoundFrontEnd.h"

const Class& TypedAlphabet::classTable() {
    using Me = TypedAlphabet;
    static const Class& table =
        define<Me, Alphabet>("objects.TypedAlphabet")
            .constructor<double, double, std::optional<std::string>, double, bool>({"", 0.05, false})
            .field("finishedText", &Me::finishedText)
            .field("delay", &Me::delay)
            .field("sound", &Me::sound)
            .field("volume", &Me::volume)
            .field("_curLetter", &Me::lastShown_)
            .field("_timeToUpdate", &Me::waited_)
            .field("onFinish", &Me::onFinish)
            .method("finishText", &Me::finishText)
            .method("resetDialogue", &Me::resetDialogue)
            .method("showCharacterUpTo", &Me::showCharacterUpTo);
    return table;
}

void TypedAlphabet::init(double x, double y, const std::optional<std::string>& text, double delay,
                         bool bold) {
    Alphabet::init(x, y, text, bold);
    this->delay = delay;
}

std::string TypedAlphabet::set_text(const std::string& text) {
    const std::string shown = Alphabet::set_text(text);
    resetDialogue();
    return shown;
}

void TypedAlphabet::resetDialogue() {
    for (const Ref<AlphaCharacter>& letter : letters) letter->set_visible(false);
    lastShown_ = -1;
    finishedText = false;
    waited_ = 0;
}

void TypedAlphabet::showCharacterUpTo(int index) {
    for (int i = std::max(lastShown_, 0); i <= index; ++i)
        if (const Ref<AlphaCharacter> letter = letters[i]) letter->set_visible(true);
}

void TypedAlphabet::playSound() const {
    if (!sound.empty()) FlxG::sound->play(Paths::returnSound("sounds/" + sound), volume);
}

void TypedAlphabet::finish() {
    waited_ = 0;
    finishedText = true;
    if (onFinish) onFinish();
}

void TypedAlphabet::finishText() {
    if (finishedText) return;
    showCharacterUpTo(int(letters.size()) - 1);
    playSound();
    finish();
}

void TypedAlphabet::revealNext() {
    showCharacterUpTo(lastShown_ + 1);
    ++lastShown_;
    waited_ = 0;
}

void TypedAlphabet::update(double elapsed) {
    if (!finishedText && (waited_ += elapsed) >= delay) {
        // In fast texts, only every second letter makes a sound.
        if (delay > 0.025 || lastShown_ % 2 == 0) playSound();
        const int last = int(letters.size()) - 1;
        do revealNext();
        while (delay <= 0 && lastShown_ < last);
        if (lastShown_ >= last) finish();
    }
    Alphabet::update(elapsed);
}

void TypedAlphabet::destroy() {
    onFinish = nullptr;
    Alphabet::destroy();
}
