#include "PanelScreen.h"

#include "flixel/FlxG.h"

const Class& PanelScreen::classTable() {
    using Me = PanelScreen;
    static const Class& table = define<Me, MusicBeatState>("tests.PanelScreen")
                                    .constructor<>()
                                    .field("menus", &Me::menus)
                                    .field("box", &Me::box)
                                    .field("behind", &Me::behind)
                                    .field("button", &Me::button)
                                    .field("entry", &Me::entry)
                                    .field("checkBox", &Me::checkBox)
                                    .field("covered", &Me::covered)
                                    .field("list", &Me::list)
                                    .field("row", &Me::row)
                                    .field("stepper", &Me::stepper)
                                    .field("stages", &Me::stages)
                                    .field("closesOn", &Me::closesOn)
                                    .field("heard", &Me::heard)
                                    .method("UIEvent", &Me::UIEvent);
    return table;
}

void PanelScreen::create() {
    MusicBeatState::create();
    set_bgColor(int(0xFF404860));

    behind = make<KelvoUIBox>(300, 200, 300, 200, List<std::string>{"Behind"});
    covered = make<KelvoUICheckBox>(10, 10, "Partly covered", 150, hear("covered"));
    behind->getTab("Behind")->menu->add(covered);
    add(behind);

    box = make<KelvoUIBox>(40, 60, 320, 320, List<std::string>{"Widgets", "Lists", "Empty"});
    const Ref<FlxSpriteGroup> page = box->getTab("Widgets")->menu;
    button = make<KelvoUIButton>(10, 10, "Save", hear("button"));
    page->add(button);
    const auto warning = make<KelvoUIButton>(100, 10, "Delete");
    warning->normalStyle.set("bgColor", int(0xFFFF0000));
    warning->normalStyle.set("textColor", -1);
    page->add(warning);
    checkBox = make<KelvoUICheckBox>(10, 50, "Allow Vocals", 100, hear("checkBox"));
    page->add(checkBox);
    const auto ticked = make<KelvoUICheckBox>(150, 50, "Can see High Quality Sprites?", 90);
    ticked->set_checked(true);
    page->add(ticked);
    row = make<KelvoUIRadioGroup>(10, 100, List<std::string>{"dad", "boyfriend", "gf"}, 10, 0, true, 80);
    page->add(row);
    stepper = make<KelvoUINumericStepper>(10, 140, 1, 100, 1, 400);
    stepper->onValueChange = hear("stepper");
    page->add(stepper);
    stages = make<KelvoUIDropDownMenu>(150, 140, List<std::string>{"stage", "pier", "lighthouse"});
    page->add(stages);

    List<std::string> labels;
    for (int i = 1; i <= 12; ++i) labels.push("Object " + std::to_string(i));
    list = make<KelvoUIRadioGroup>(10, 10, labels, 25, 5);
    list->onClick = hear("list");
    box->getTab("Lists")->menu->add(list);
    add(box);

    menus = make<KelvoUIBox>(0, 0, 240, 20, List<std::string>{"File", "Edit", "View"});
    menus->canMove = false;
    menus->minimizeOnFocusLost = true;
    menus->set_isMinimized(true);
    menus->bg->set_visible(false);
    entry = make<KelvoUIButton>(0, 0, "  Open...", hear("entry"), 150);
    entry->text->set_alignment(TextAlign::Left);
    menus->getTab("File")->menu->add(entry);
    add(menus);
}

void PanelScreen::UIEvent(const std::string& id, Ref<Object> sender) {
    heard.push(id);
    if (id == closesOn && box->exists()) {
        remove(box);
        box->destroy();
    }
    if (sender != menus) return;
    menus->bg->set_visible(!menus->isMinimized());
    if (const Ref<KelvoUITab> tab = menus->selectedTab()) {
        menus->bg->setGraphicSize(std::max(80., tab->menu->width()), tab->menu->height() + 21);
        menus->bg->updateHitbox();
        menus->bg->set_x(tab->x());
    }
}
