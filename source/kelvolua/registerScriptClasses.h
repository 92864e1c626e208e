#pragma once

void registerScriptClasses();
