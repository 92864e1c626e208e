#include "states/editors/content/UnsavedWork.h"

#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"

void UnsavedWork::guardWindow(const Question& question) const {
    FlxG::game->mayClose = [this, question] {
        if (isThere_) question([] { FlxG::game->close(); });
        return !isThere_;
    };
}
