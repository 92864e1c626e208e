// The note splash editor. It shows a skin's splashes over four receptors, and arrow keys move them into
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
    static std::optional<std::string> imageSkin; // the edited skin, kept for the next visit

    Record config; // the settings in the skin's file; songs load their own copy
    bool unsavedProgress() const { return bool(work_); }
    Ref<FlxTypedGroup> strums, splashes;
    Ref<NoteSplash> splash; // previews the animations of `config`; those without frames are missing
    Ref<FlxText> errorText, curText;
    Ref<FileDialogHandler> fileDialog;

    std::optional<std::string> curAnim; // the animation that the keys move
    List<double> copiedOffset{0., 0.};
    double holdingArrowsTime = 0;

    Ref<KelvoUIBox> UI, properUI, shaderUI;
    Ref<KelvoUIInputText> imageInputText, curAnimText, prefixInputText, indicesInputText;
    Ref<KelvoUINumericStepper> scaleNumericStepper, numericStepperData, minFpsStepper, maxFpsStepper;
    Ref<KelvoUICheckBox> rgbCheckBox, pixelCheckBox;
    Ref<KelvoUIDropDownMenu> animDropDown;
    Ref<KelvoUIButton> addButton, templateButton;

    // The colours that replace red, green and blue in the picture, and whether each of them is replaced.
    List<int> redShader, greenShader, blueShader;
    bool redEnabled = false, greenEnabled = false, blueEnabled = false;
    Ref<KelvoUIDropDownMenu> changeShader; // selects the colour that the steppers change
    Ref<KelvoUICheckBox> defaultButton;
    List<Ref<KelvoUINumericStepper>> colorSteppers;

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    // Messages fade after a second; errors stay until the next message.
    void showOutput(const std::string& message, bool isError = false);

    // Plays the animation. If the picture lacks it, shows an error and returns false.
    bool playStrumAnim(const std::string& name, int noteData);
    void reloadImage();

    void addProperitiesTab();
    void addAnimTab();
    void addShadersTab();
    void parseRGB();
    void setConfigRGB();

    void saveSplash();
    // Converts the text file of an older skin into a file with settings.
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

    // Like playStrumAnim(), but without an error message.
    bool replay(const std::string& name, int noteData);
    void spawnSplash(const Ref<StrumNote>& strum);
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
    void changeColor(int part, double value);
    void replaceColor(bool replaces);

    static std::string defaultSkin();
    static std::string fileOf(const std::string& skin);
    static std::string savePlaceOf(const std::string& skin);
    std::string savePath() const;
    void saveFile(const std::string& path, const Record& record, const Function<void()>& onComplete);

    std::string file_; // the file that the next save suggests for the skin's settings
    std::filesystem::file_time_type pictureTime_; // when the picture's file was last changed, if known
    UnsavedWork work_;
};
