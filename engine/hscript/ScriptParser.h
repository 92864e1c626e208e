// Parses the text of a script. The tree refers to the text, so the text must exist as long as the tree.
#pragma once

#include "hscript/ScriptTree.h"

ScriptTree parseScript(std::string_view text, const std::string& file);
