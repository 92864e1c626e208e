/*
 * Builds the code of a script function one instruction at a time, along with its tables of
 * constants, member sites and local variables. Globals go into a table of the program instead,
 * which outlives a single code object's tables. Registers are handed out as a stack: begin() opens
 * a variable's entry, and releaseRegisters() closes it when the stack shrinks.
 */
#include "hscript/ScriptWriter.h"

#include "core/core.h"
#include "hscript/ScriptError.h"

#include <algorithm>
#include <limits>

namespace {
using Node = ScriptNode;

constexpr int mostOperands = std::numeric_limits<std::uint16_t>::max();

// An object as written in the script, for error messages.
std::string pathOf(const Node* node) {
    // A call of `b` on `a[0]` gives "a[].b()": indexes and arguments are dropped, and ?. is shown
    // as a dot.
    switch (node->kind) {
    case Node::Constant: return node->value.toText();
    case Node::Local:
    case Node::Global: return std::string(node->text);
    case Node::Field:
    case Node::SafeField: return pathOf(node->parts[0]) + "." + std::string(node->text);
    case Node::Chain: return pathOf(node->parts[0]);
    case Node::Index: return pathOf(node->parts[0]) + "[]";
    case Node::Call: return pathOf(node->parts[0]) + "()";
    default: return "()";
    }
}
}

void ScriptWriter::fail(const std::string& message) const {
    throw ScriptError(thrownValue(Error(message)), program_.file, line_);
}

int ScriptWriter::checked(std::size_t number) const {
    if (number > std::size_t(mostOperands)) fail("The script is too large");
    return int(number);
}

// Both lists grow together, so an instruction's index also finds its line. Jumps keep the returned
// index for patching.
int ScriptWriter::emit(Op op) {
    code_.ops.push_back(op);
    code_.lines.push_back(line_);
    return int(code_.ops.size()) - 1;
}

void ScriptWriter::patchToHere(const Jumps& jumps) {
    for (const int from : jumps) patchToHere(from);
}

int ScriptWriter::constant(const Value& value) {
    const bool isShared = value.isText() || value.isNumber() || value.isBool() || value.isNull();
    if (!isShared) {
        code_.constants.push_back(value);
        return checked(code_.constants.size() - 1);
    }
    // The kind comes first so that values of different kinds never share a key. Numbers are
    // compared by their bytes, which keeps 0.0 and -0.0 apart.
    std::string key(1, char(value.kind()));
    if (value.isText()) key += value.asText();
    if (value.isNumber()) {
        const double number = value.asNumber();
        key.append(reinterpret_cast<const char*>(&number), sizeof number);
    }
    if (value.isBool()) key += char(value.asBool());
    const auto [found, isNew] = constants_.emplace(key, int(code_.constants.size()));
    if (isNew) code_.constants.push_back(value);
    return checked(found->second);
}

int ScriptWriter::site(std::string_view name, const Node* object) {
    const std::string member(name);
    code_.sites.push_back({member, object ? pathOf(object) + "." + member : member});
    return checked(code_.sites.size() - 1);
}

int ScriptWriter::global(std::string_view name) {
    const auto [found, isNew] = globals_.emplace(name, int(program_.globals.size()));
    if (isNew) program_.globals.emplace_back(name);
    return checked(found->second);
}

int ScriptWriter::newRegister() {
    const int place = top_++;
    // Keeps the highest count ever needed, since top_ falls again on release.
    code_.registers = std::max(code_.registers, checked(top_));
    return place;
}

void ScriptWriter::begin(ScriptVariable* variable) {
    // The register must already be assigned here.
    if (variable->isCaptured) emit({Op::NewCell, variable->place});
    open_.push_back(int(code_.locals.size()));
    code_.locals.push_back(
        {std::string(variable->name), variable->place, here(), std::numeric_limits<int>::max()});
}

void ScriptWriter::releaseRegisters(int top) {
    top_ = top;
    for (; !open_.empty(); open_.pop_back()) {
        ScriptCode::Local& local = code_.locals[open_.back()];
        // Relies on variables being opened in ascending order of place: with places 2, 3, 5 and
        // top 3, it closes 5 and 3, then stops at 2.
        if (local.place < top) return;
        local.to = here();
    }
}
