#include "NotesScreen.h"

#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "objects/Note.h"
#include "objects/NoteSplash.h"
#include "objects/StrumNote.h"

const Class& NotesScreen::classTable() {
    static const Class& table = define<NotesScreen, FlxState>("tests.NotesScreen")
                                    .constructor<std::string>({"normal"})
                                    .field("receptors", &NotesScreen::receptors)
                                    .field("notes", &NotesScreen::notes)
                                    .field("splashes", &NotesScreen::splashes)
                                    .staticProperty("drawCalls", &drawCalls);
    return table;
}

int NotesScreen::drawCalls() { return int(DrawList::calls); }

void NotesScreen::create() {
    FlxState::create();
    CurrentSong::set_stageUI(style_);
    Conductor::songPosition = 0;
    Conductor::safeZoneOffset = 160;
    for (Ref<FlxTypedGroup>* group : {&receptors, &notes, &splashes}) add(*group = make<FlxTypedGroup>());
    for (int i = 0; i < 8; ++i) {
        const auto receptor = make<StrumNote>(CurrentSong::STRUM_X, 50, i % 4, i / 4);
        receptor->playerPosition();
        receptors->add(receptor);
    }
    Ref<Note> last;
    const auto addNote = [&](double time, int lane, int side, bool isPiece) {
        last = make<Note>(time, lane, last, isPiece);
        last->mustPress = side == 1;
        last->set_noteType(side == 1 && lane == 3 ? "Hurt Note" : "");
        notes->add(last);
    };
    for (int i = 0; i < 16; ++i) {
        addNote(200 + i * 150, i % 4, i / 4 % 2, false);
        const Ref<Note> head = last;
        for (int piece = 0; i % 3 == 0 && piece < 4; ++piece) {
            addNote(head->strumTime + piece * Conductor::stepCrochet, i % 4, i / 4 % 2, true);
            last->parent = head;
            head->tail().push(last);
            last->correctionOffset = head->height() / 2;
        }
    }
}

void NotesScreen::update(double elapsed) {
    Conductor::songPosition += elapsed * 1000;
    FlxState::update(elapsed);
    notes->each<Note>([&](Note& note) {
        if (!note.exists()) return;
        const Ref<StrumNote> receptor = receptors->at<StrumNote>(note.noteData + (note.mustPress ? 4 : 0));
        note.followStrumNote(receptor, Conductor::stepCrochet);
        if (note.isSustainNote) note.clipToStrumNote(receptor);
        if (note.strumTime > Conductor::songPosition) return;
        note.wasGoodHit = true;
        if (note.isSustainNote) return;
        receptor->playAnim("confirm", true);
        receptor->resetAnim = 0.15;
        const auto splash = make<NoteSplash>();
        splash->babyArrow = receptor;
        splash->spawnSplashNote(&note);
        splashes->add(splash);
        note.kill();
    });
}
