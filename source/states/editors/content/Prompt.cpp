#include "states/editors/content/Prompt.h"

#include "flixel/FlxG.h"

const Class& Prompt::classTable() {
    using Me = Prompt;
    using Action = Function<void()>;
    static const Class& table =
        define<Me, BasePrompt>("states.editors.content.Prompt")
            .constructor<std::string, Action, Action, std::string, std::string>({nullptr, "OK", "Cancel"})
            .field("yesFunction", &Me::yesFunction)
            .field("noFunction", &Me::noFunction)
            .field("_yesTxt", &Me::_yesTxt)
            .field("_noTxt", &Me::_noTxt)
            .method("promptCreate", &Me::promptCreate);
    return table;
}

void Prompt::init(const std::string& title, const Function<void()>& yesFunction,
                  const Function<void()>& noFunction, const std::string& yesText, const std::string& noText) {
    this->yesFunction = yesFunction;
    this->noFunction = noFunction;
    _yesTxt = yesText;
    _noTxt = noText;
    BasePrompt::init(420, 160, title, [this](const Ref<BasePrompt>& prompt) { promptCreate(prompt); });
}

void Prompt::beforeLoss(Function<void()> goOn) { FlxG::state->openSubState(make<Prompt>(lossWarning, goOn)); }

void Prompt::promptCreate(Ref<BasePrompt>) {
    addWarningButton(_yesTxt, -100, [this] { accept(); });
    addButton(_noTxt, 100, [this] { close(); });
}

void Prompt::accept() {
    // Closes the question at the end of this function, even if yesFunction() throws. If yesFunction() has
    // opened another question, that one stays open.
    const struct Closing {
        Prompt& prompt;
        ~Closing() { prompt.BasePrompt::close(); }
    } closing{*this};
    if (yesFunction) yesFunction();
}

void Prompt::close() {
    if (noFunction) noFunction();
    BasePrompt::close();
}

void Prompt::destroy() {
    yesFunction = noFunction = nullptr;
    BasePrompt::destroy();
}
