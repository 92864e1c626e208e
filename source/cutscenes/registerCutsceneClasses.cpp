#include "cutscenes/registerCutsceneClasses.h"

#include "cutscenes/DialogueBoxKelvo.h"
#include "cutscenes/DialogueCharacter.h"

void registerCutsceneClasses() { registerClasses<DialogueBoxKelvo, DialogueCharacter>(); }
