#pragma once

void registerCutsceneClasses();
