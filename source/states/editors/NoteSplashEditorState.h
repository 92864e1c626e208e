// The editor of note splashes: their animations burst over four receptors, and arrow keys move them into
// place.
#pragma once

#include "backend/MusicBeatState.h"
#include "backend/NumberPair.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "states/editors/content/UnsavedWork.h"

#include <filesystem>

class FileDialogHandler;
class FlxText;
class KelvoUIBox;
class KelvoUIButton;
class KelvoUICheckBox;
class KelvoUIDropDownMenu;
class NoteSplash;
class StrumNote;

class NoteSplashEditorState final : public MusicBeatState {
public:
    static const Class& classTable();
    static std::optional<std::string> imageSkin; // the edited skin, also on the next visit

    Record config; // what the skin's file holds; songs have a record of their own
    bool unsavedProgress() const { return bool(work_); }
    Ref<FlxTypedGroup> strums, splashes;
    Ref<NoteSplash> splash; // for replays; its animations are those of `config` that have frames
    Ref<FlxText> errorText, curText;
    Ref<FileDialogHandler> fileDialog;

    std::optional<std::string> curAnim; // the animation that keys move
    List<double> copiedOffset{0., 0.};
    double holdingArrowsTime = 0;

    Ref<KelvoUIBox> UI, properUI, shaderUI;
    Ref<KelvoUIInputText> imageInputText, curAnimText, prefixInputText, indicesInputText;
    Ref<KelvoUINumericStepper> scaleNumericStepper, numericStepperData, minFpsStepper, maxFpsStepper;
    Ref<KelvoUICheckBox> rgbCheckBox, pixelCheckBox;
    Ref<KelvoUIDropDownMenu> animDropDown;
    Ref<KelvoUIButton> addButton, templateButton;

    // What takes the place of the sheet's red, green and blue, where anything does.
    List<int> redShader, greenShader, blueShader;
    bool redEnabled = false, greenEnabled = false, blueEnabled = false;
    Ref<KelvoUIDropDownMenu> changeShader; // the one that the steppers show
    Ref<KelvoUICheckBox> defaultButton;
    List<Ref<KelvoUINumericStepper>> colorSteppers;

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    // What went well fades; errors stay until the next message.
    void showOutput(const std::string& message, bool isError = false);

    // False, with a message, when the sheet lacks the animation.
    bool playStrumAnim(const std::string& name, int noteData);
    void reloadImage();

    void addProperitiesTab();
    void addAnimTab();
    void addShadersTab();
    void parseRGB();
    void setConfigRGB();

    void saveSplash();
    // Turns the text that older skins come with into the file of a skin.
    void loadTxt();
    static Record parseTxt(const std::string& text);

private:
    void fadeOutput();
    void addReceptors();
    void openLastSkin();
    void loadSkin(const std::string& skin);
    void setConfig(const Record& config);
    void showAnimations();
    void showStatus();

    // Without a message.
    bool replay(const std::string& name, int noteData);
    void burstOn(const Ref<StrumNote>& strum);
    void playStrums();
    void takeKeys(double elapsed);
    void moveAnimation(const Record& entry, double elapsed);

    Map animations() const { return config["animations"].to<Map>(); }
    Record animation(const std::optional<std::string>& name) const;
    void listAnimations();
    void showAnimation(const std::string& name);
    void clearFields();
    void addAnimation();
    void removeAnimation();

    void showColor();
    void takeColor(int part, double value);
    void replaceColor(bool replaces);

    static std::string usualSkin();
    static std::string fileOf(const std::string& skin);
    static std::string savePlaceOf(const std::string& skin);
    std::string savePath() const;
    void saveFile(const std::string& path, const Record& record, const Function<void()>& onComplete);

    std::string file_; // where the skin's settings were read from or saved to last, or will be
    std::filesystem::file_time_type pictureTime_; // when the skin's picture was drawn, once that is known
    UnsavedWork work_;
};
