// A question over an editor, with a button for yes and one for no.
#pragma once

#include "states/editors/content/BasePrompt.h"

class Prompt : public BasePrompt {
public:
    static const Class& classTable();
    void init(const std::string& title, const Function<void()>& yesFunction,
              const Function<void()>& noFunction = nullptr, const std::string& yesText = "OK",
              const std::string& noText = "Cancel");

    static constexpr const char* lossWarning = "Warning: Any unsaved progress\nwill be lost.";
    // Asks whether unsaved work may be lost, and calls `goOn` if the user agrees. See UnsavedWork.
    static void beforeLoss(Function<void()> goOn);

    Function<void()> yesFunction, noFunction;
    std::string _yesTxt, _noTxt;

    void promptCreate(Ref<BasePrompt> prompt);
    // Closing the question means no.
    void close() override;
    void destroy() override;

private:
    void accept();
};
