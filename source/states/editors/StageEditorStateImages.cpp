// New objects, and the pictures of old ones.
#include "backend/KelvoCamera.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/KelvoUIButton.h"
#include "core/Files.h"
#include "flixel/FlxG.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxColor.h"
#include "openfl/net/FileFilter.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/BasePrompt.h"
#include "states/editors/content/FileDialogHandler.h"

#include <filesystem>

using Path = std::filesystem::path;

void StageEditorState::spriteCreatePopup() {
    createPopup = make<FlxSpriteGroup>();
    createPopup->set_cameras({camHUD});
    const auto bg = makeBox(0, 0, 300, 240, FlxColor::BLACK, 0.6);
    bg->screenCenter();
    createPopup->add(bg);
    const auto title = make<FlxText>(0, bg->y() + 10, 180, "New Sprite", 24);
    title->set_alignment(TextAlign::Center);
    title->screenCenter(FlxAxes::X);
    createPopup->add(title);
    const auto addButton = [&](double y, const char* label, const Function<void()>& act) {
        const auto button = make<KelvoUIButton>(0, bg->y() + y, label, act);
        button->screenCenter(FlxAxes::X);
        createPopup->add(button);
    };
    addButton(80, "No Animation", [this] { loadImage("sprite"); });
    addButton(130, "Animated", [this] { loadImage("animatedSprite"); });
    addButton(180, "Solid Color", [this] { createSquare(); });
    add(createPopup);
    showPopup(false);
}

void StageEditorState::showPopup(bool shows) {
    createPopup->set_visible(shows);
    createPopup->set_active(shows);
}

// The members that all objects have.
static Record newObject(const std::string& name, const std::string& type, double size) {
    return {{"type", type},
            {"name", name},
            {"x", 0},
            {"y", 0},
            {"scale", List<double>(size, size)},
            {"scroll", List<double>(1., 1.)},
            {"alpha", 1},
            {"angle", 0},
            {"color", "FFFFFF"},
            {"filters", 3}};
}

void StageEditorState::createSquare() {
    constexpr double size = 200;
    const auto square = make<StageEditorMetaSprite>(newObject(findUnoccupiedName(), "square", size));
    square->moveTo((FlxG::width - size) / 2, (FlxG::height - size) / 2);
    insertMeta(square);
}

void StageEditorState::loadImage(const std::string& newType) {
    if (!fileDialog->completed) return;
    const List<Ref<FileFilter>> filters{
        make<FileFilter>("PNG (Image)", "*.png"), make<FileFilter>("XML (Sparrow)", "*.xml"),
        make<FileFilter>("JSON (Aseprite)", "*.json"), make<FileFilter>("TXT (Packer)", "*.txt")};
    const ImageUse use{newType, newType.empty() ? getSelected() : nullptr};
    fileDialog->choose(
        "", filters, [this, use] { takeImage(*fileDialog->path, use); },
        [this, newType] {
            if (!newType.empty()) showPopup(false);
        });
}

namespace {
// A picture and its descriptions, one of which animations need.
constexpr const char* extensions[] = {".png", ".xml", ".json", ".txt"};

Path withExtension(Path file, const char* extension) { return file.replace_extension(extension); }

// Whether nothing that lies there would be lost or taken for a part of the copy.
bool isFree(const Path& from, const Path& to) {
    return std::ranges::all_of(extensions, [&](const char* extension) {
        const std::string source = withExtension(from, extension), target = withExtension(to, extension);
        return !Files::exists(target) ||
               (Files::exists(source) && Files::read(source) == Files::read(target));
    });
}

// A picture with its descriptions, under the first free name. Gives its path.
std::string copyImage(const Path& file, const Path& folder) {
    const std::string name = file.stem();
    Path target = folder / (name + ".png");
    for (int i = 2; !isFree(file, target); ++i) target = folder / (name + std::to_string(i) + ".png");
    Files::createFolder(folder.string());
    std::vector<std::string> copied;
    try {
        for (const char* extension : extensions) {
            const std::string source = withExtension(file, extension),
                              copy = withExtension(target, extension);
            if (!Files::exists(source) || Files::exists(copy)) continue;
            copied.push_back(copy);
            Files::copy(source, copy);
        }
    } catch (...) {
        for (const std::string& copy : copied)
            if (Files::exists(copy)) Files::remove(copy);
        throw;
    }
    return target;
}
}

void StageEditorState::takeImage(const std::string& file, const ImageUse& use) {
    if (const std::string picture = withExtension(file, ".png"); !Files::exists(picture))
        return showOutput("There is no picture " + picture, true);
    const std::string path = Path(Paths::inGameFolder(file).value_or("")).lexically_normal();
    const std::size_t images = path.find("/images/");
    if (images == std::string::npos || !(path.starts_with("assets/") || path.starts_with("tweaks/")))
        return offerCopy(file, use);
    applyLoadedImage(path, Path(path.substr(images + 8)).replace_extension(), use);
}

void StageEditorState::offerCopy(const std::string& file, const ImageUse& use) {
    showPopup(false);
    const std::string folder = Path(Paths::mods(Mods::currentModDirectory)) / "images";
    const auto fill = [this, file, folder, use](const Ref<BasePrompt>& prompt) {
        const auto text = make<FlxText>(0, prompt->bg->y() + 60, 460, "Copy to: \"" + folder + "/\"?", 11);
        text->set_alignment(TextAlign::Center);
        text->screenCenter(FlxAxes::X);
        prompt->add(text);
        const auto copy = [this, file, folder, use, prompt = prompt.get()] {
            prompt->close();
            const std::string copied = copyImage(file, folder);
            applyLoadedImage(copied, Path(copied).stem(), use);
        };
        prompt->addButton("OK", -100, copy)->paint(FlxColor::GREEN);
        prompt->addButton("Cancel", 100, [prompt = prompt.get()] { prompt->close(); });
    };
    openSubState(make<BasePrompt>(480, 160, "This file is not inside Kelvo Engine.", fill));
}

// Why the game doesn't show that very picture under the key; empty when it does.
static std::string problemOf(const std::string& file, const std::string& key, bool isAnimated) {
    const std::string picture = withExtension(file, ".png"), found = Paths::getPath("images/" + key + ".png");
    std::error_code error;
    if (!Files::exists(found)) return "On this stage the game doesn't find " + picture;
    if (!std::filesystem::equivalent(*Files::find(found), *Files::find(picture), error))
        return "The game takes " + found + " instead";
    if (!Paths::image(key)) return picture + " can't be read";
    if (!isAnimated) return "";
    const auto isThere = [&](const char* extension) {
        return Paths::fileExists("images/" + key + extension, "TEXT");
    };
    if (std::none_of(extensions + 1, std::end(extensions), isThere))
        return "No Animation file found with the same name of the image!";
    return Paths::getAtlas(key) ? "" : "The description of " + picture + " can't be read";
}

void StageEditorState::applyLoadedImage(const std::string& file, const std::string& key,
                                        const ImageUse& use) {
    const bool isNew = !use.newType.empty();
    if (!isNew && (!stageSprites.contains(use.entry) || use.entry->type() == "square")) return;
    Paths::forgetImage(key); // the file may have changed
    const bool isAnimated = (isNew ? use.newType : use.entry->type()) == "animatedSprite";
    if (const std::string problem = problemOf(file, key, isAnimated); !problem.empty())
        return showOutput(problem, true);
    for (const Ref<StageEditorMetaSprite>& entry : stageSprites)
        if (entry->data.get("image") == Value(key)) entry->rebuild();
    if (!isNew) {
        use.entry->set("image", key);
        work_.note();
        return updateSelectedUI();
    }

    const Record data = newObject(findUnoccupiedName(), use.newType, 1);
    data.set("flipX", false);
    data.set("flipY", false);
    data.set("image", key);
    data.set("antialiasing", true);
    if (isAnimated) data.set("animations", List<Value>());
    const auto entry = make<StageEditorMetaSprite>(data);
    const auto middle = [](double scroll, double view, double size) {
        return std::floor(scroll + (view - size) / 2 + 0.5);
    };
    entry->moveTo(middle(camGame->scroll.x(), FlxG::width, entry->sprite->width()),
                  middle(camGame->scroll.y(), FlxG::height, entry->sprite->height()));
    insertMeta(entry);
}
