// The first page of the week editor: the songs, names and difficulties of a week, over a preview with
// the week's background and songs.
#pragma once

#include "states/editors/content/WeekEditorPage.h"

class FlxSprite;
class FlxText;
class KelvoUIInputText;

class WeekEditorState final : public WeekEditorPage {
public:
    static const Class& classTable();

    Ref<FlxSprite> bgSprite;
    Ref<FlxText> txtTracklist;
    Ref<KelvoUIInputText> songsInputText, weekNameInputText, weekFileInputText, difficultiesInputText;

    void create() override;
    void update(double elapsed) override;
    void UIEvent(const std::string& id, const Ref<Object>& sender);

    void addEditorBox();
    void addWeekUI();
    void addOtherUI();
    void reloadAllShit() override;
    void reloadBG();
    void reloadWeekThing(); // shows the week's name on Discord
    void updateText();

private:
    void renameSongs(const std::string& names);
    List<Value> songsBefore_; // the songs when typing began

    std::string background_; // the picture that bgSprite shows
};
