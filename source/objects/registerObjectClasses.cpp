#include "objects/registerObjectClasses.h"

#include "backend/Language.h"
#include "objects/AlphaCharacter.h"
#include "objects/AttachedSprite.h"
#include "objects/AttachedText.h"
#include "objects/BGSprite.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/CheckboxThingie.h"
#include "objects/HealthIcon.h"
#include "objects/MusicPlayer.h"
#include "objects/Note.h"
#include "objects/NoteSplash.h"
#include "objects/SongCard.h"
#include "objects/StrumNote.h"
#include "objects/TypedAlphabet.h"
#include "objects/VideoSprite.h"

void registerObjectClasses() {
    registerClasses<Note, StrumNote, NoteSplash, PixelSplashShaderRef, PixelSplashShader>();
    registerClasses<Character, HealthIcon, Bar, AttachedSprite, BGSprite, CheckboxThingie>();
    registerClasses<Alphabet, AlphaCharacter, TypedAlphabet, AttachedText>();
    registerClasses<SongCard, VideoSprite, MusicPlayer>();
    enumTable<Alignment>();
    Language::reloadLetters = [] { AlphaCharacter::loadAlphabetData(); };
}
