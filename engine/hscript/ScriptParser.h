// Reads the text of a script into a tree. The tree points into the text.
#pragma once

#include "hscript/ScriptTree.h"

ScriptTree parseScript(std::string_view text, const std::string& file);
