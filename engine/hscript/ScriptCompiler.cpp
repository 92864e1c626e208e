/*
 * Turns the syntax tree into instructions that work on numbered registers. compileScript() parses
 * the text and runs one compiler for the main code, and function() runs another for each inner
 * function; they share the program and the table of globals. value() leaves a result in a given
 * register, effect() runs a node without keeping a result, and into() chooses between them, where
 * the target -1 means that no value is wanted. Forward jumps are emitted first and patched when
 * the code reaches their destination. Registers taken within a scope are released by its
 * Temporaries.
 */
#include "hscript/ScriptCompiler.h"

#include "core/core.h"
#include "hscript/ScriptParser.h"

#include <algorithm>

namespace {
using Node = ScriptNode;

// A list literal is built in pieces of this size, so that it doesn't need a register for each element.
constexpr std::size_t listPieceSize = 50;

// Returns the same enumeration whenever the same declaration is compiled, so that the values stay equal.
const Class& makeEnum(const Node& node) {
    static auto& known = *new std::unordered_map<std::string, const Class*>;
    // The key consists of the name and all entries with their values. An enumeration `Color` with
    // the entries `Red` (0) and `Rgb` (3) gets `Color;Red/0;Rgb/3`, so a declaration that differs
    // in any entry makes a new enumeration.
    std::string signature(node.text);
    for (const Node* entry : node.parts)
        signature += ";" + std::string(entry->text) + "/" + entry->value.toText();
    const Class*& found = known[signature];
    if (!found) {
        EnumBuilder builder(std::string(node.text), false);
        int index = 0;
        for (const Node* entry : node.parts)
            builder.add(std::string(entry->text).c_str(), index++, entry->value.toInt());
        found = &builder.table;
    }
    return *found;
}

// The class that a full name such as `flixel.util.FlxColor` refers to, or null.
const Class* classAt(const Node* node) {
    // Only a last part that starts with a capital letter can name a class, so ordinary field
    // accesses are sorted out without a lookup.
    if (node->kind != Node::Field || node->text.empty() || node->text[0] < 'A' || node->text[0] > 'Z')
        return nullptr;
    std::string path(node->text);
    // Walks from the last part to the first. For `flixel.util.FlxColor`, the path grows from
    // `FlxColor` to `util.FlxColor`, and the global `flixel` at the root completes it. If the root
    // is anything else, such as a local variable or a call, this is a normal field access.
    for (node = node->parts[0]; node->kind == Node::Field; node = node->parts[0])
        path.insert(0, std::string(node->text) + ".");
    if (node->kind != Node::Global) return nullptr;
    return Class::resolve(std::string(node->text) + "." + path);
}

bool isLoop(const Node* node) {
    return node->kind == Node::For || node->kind == Node::While || node->kind == Node::DoWhile;
}

// The name of a called function in error messages.
std::string_view nameOf(const Node* callee) {
    return callee->text.empty() ? std::string_view("function") : callee->text;
}
}

ScriptCode* ScriptCompiler::run() {
    code_.name = lambda_.name;
    code_.program = &program_;
    code_.parameters = int(lambda_.parameters.size());
    // All parameters get their registers before any default value is compiled, because the
    // defaults need registers of their own and the parameters must stay next to each other.
    for (ScriptVariable* parameter : lambda_.parameters) parameter->place = newRegister();
    for (std::size_t i = 0; i < lambda_.parameters.size(); ++i) {
        const int place = lambda_.parameters[i]->place;
        // The default is only evaluated if the argument is null, so passing null has the same
        // effect as leaving the argument out.
        if (lambda_.defaults[i]) {
            const int given = jump(Op::JumpUnlessNull, place);
            value(lambda_.defaults[i], place);
            patchToHere(given);
        }
        begin(lambda_.parameters[i]);
    }
    if (lambda_.body && lambda_.returnsBody) {
        const int result = newRegister();
        value(lambda_.body, result);
        emit({Op::Return, result});
    } else {
        if (lambda_.body) effect(lambda_.body);
        // Also emitted if the body ends with its own return, since the end may still be reached on
        // another path.
        emit({Op::ReturnNull});
    }
    // The compiler of an inner function is a temporary object, so the code that this points to
    // must outlive it.
    return &code_;
}

void ScriptCompiler::effect(const Node* node) {
    const Line line(*this, node->line);
    const Temporaries temporaries(*this);
    switch (node->kind) {
    // Reading these does nothing, so no instruction is needed.
    case Node::Constant:
    case Node::Local: return;
    case Node::Block: return block(node, -1);
    case Node::If: return ifElse(node, -1);
    case Node::Switch: return switchCase(node, -1);
    case Node::Try: return tryCatch(node, -1);
    case Node::Assign: return assign(node, -1);
    case Node::Increment: return increment(node, -1);
    case Node::Chain: return chain(node, -1);
    case Node::While:
    case Node::DoWhile:
    case Node::For: return loop(node, -1);
    case Node::Break:
    case Node::Continue: {
        if (loops_.empty()) fail(node->kind == Node::Break ? "Break outside loop" : "Continue outside loop");
        // The distance isn't known yet. The jump is noted in the innermost loop, to be patched
        // later.
        Loop& loop = *loops_.back();
        (node->kind == Node::Break ? loop.breaks : loop.continues).push_back(jump());
        return;
    }
    case Node::Return: return returnStatement(node->parts[0]);
    case Node::Throw: emit({Op::Throw, operand(node->parts[0])}); return;
    case Node::GlobalVar:
    case Node::GlobalFunction: {
        const int place = newRegister();
        if (node->parts[0])
            value(node->parts[0], place);
        else
            emit({Op::Null, place});
        emit({Op::Declare, place, global(node->text), node->value.toBool()});
        return;
    }
    case Node::Import: emit({Op::Import, constant(std::string(node->text)), constant(node->value)}); return;
    case Node::Using: emit({Op::Using, constant(std::string(node->text))}); return;
    case Node::Enum: emit({Op::Enum, constant(Value(&makeEnum(*node)))}); return;
    // value() in turn gives the kinds that it doesn't know to effect(). Each kind of node
    // therefore needs a case in one of the two, or they would call each other forever.
    default: value(node, newRegister());
    }
}

void ScriptCompiler::returnStatement(const Node* result) {
    const Temporaries temporaries(*this);
    if (!result) {
        // Also reached for an `if` without `else`, whose missing branch is passed on as null.
        emit({Op::ReturnNull});
    } else if (result->kind == Node::If) {
        // Each branch returns by itself, so neither a common result register nor a jump over the
        // second branch is needed. This also works for a chain of `else if`.
        Jumps no;
        jumpWhen(result->parts[0], false, no);
        returnStatement(result->parts[1]);
        patchToHere(no);
        returnStatement(result->parts[2]);
    } else {
        emit({Op::Return, operand(result)});
    }
}

// Compiles the declaration of a local variable. Its register isn't freed here, but at the end of the block.
void ScriptCompiler::declaration(const Node* node) {
    const Line line(*this, node->line);
    ScriptVariable* variable = node->variables[0];
    const int place = newRegister();
    if (node->kind == Node::LocalFunction) {
        // Declare the variable before compiling the function, because the function may call itself.
        variable->place = place;
        emit({Op::Null, place});
        begin(variable);
        const Temporaries temporaries(*this);
        // The register of a captured variable holds its cell by now. The function is therefore
        // made in another register and then written into the cell; made in `place`, it would
        // overwrite the cell that it captures.
        const int made = variable->isCaptured ? newRegister() : place;
        value(node->parts[0], made);
        writeLocal(variable, made);
        return;
    }
    if (node->parts[0])
        value(node->parts[0], place);
    else
        emit({Op::Null, place});
    variable->place = place;
    // Comes after the value is in the register: a cell for a captured variable is made from what
    // the register holds.
    begin(variable);
}

void ScriptCompiler::block(const Node* node, int target) {
    // Releases the registers of all variables that were declared in this block.
    const Temporaries temporaries(*this);
    for (std::size_t i = 0; i < node->parts.size(); ++i) {
        const Node* part = node->parts[i];
        if (part->kind == Node::Var || part->kind == Node::LocalFunction) {
            declaration(part);
            // A declaration has no value, so a block that ends with one gives null, like an empty
            // block.
            if (i + 1 == node->parts.size() && target >= 0) emit({Op::Null, target});
        } else if (i + 1 == node->parts.size()) {
            into(part, target);
        } else {
            effect(part);
        }
    }
    if (node->parts.empty() && target >= 0) emit({Op::Null, target});
}

void ScriptCompiler::into(const Node* node, int target) {
    if (target >= 0)
        value(node, target);
    else
        effect(node);
}

void ScriptCompiler::value(const Node* node, int target) {
    const Line line(*this, node->line);
    const Temporaries temporaries(*this);
    switch (node->kind) {
    case Node::Constant:
        if (node->value.isNull()) {
            emit({Op::Null, target});
        } else if (node->value.isInt()) {
            // Whole numbers are stored in the instruction itself and take no place among the
            // constants. For example, 70000 is split into b = 4464 and c = 1, as 1 * 65536 + 4464.
            Op op(Op::Integer, target);
            op.setNumber(node->value.asInt());
            emit(op);
        } else {
            emit({Op::Constant, target, constant(node->value)});
        }
        return;
    case Node::Template: return join(node, target);
    case Node::Pattern: {
        // A call expects its arguments in the registers directly after the callee, so all three
        // are taken in a row and the result is moved to the target afterwards.
        const int place = newRegister();
        emit({Op::Constant, place, constant(classNamed("EReg"))});
        emit({Op::Constant, newRegister(), constant(std::string(node->text))});
        emit({Op::Constant, newRegister(), constant(node->value)});
        emit({Op::New, place, 2});
        emit({Op::Move, target, place});
        return;
    }
    case Node::Local: {
        const ScriptVariable* variable = node->variables[0];
        // A variable of an outer function is reached through the captures, a captured variable of
        // this function through its cell, and any other is in its register. writeLocal() has the
        // same three cases for writing.
        if (variable->owner != &lambda_)
            emit({Op::GetCapture, target, captureIndex(variable)});
        else if (variable->isCaptured)
            emit({Op::GetCell, target, variable->place});
        else if (variable->place != target)
            emit({Op::Move, target, variable->place});
        return;
    }
    case Node::Global: emit({Op::GetGlobal, target, global(node->text)}); return;
    case Node::Field:
    case Node::SafeField: {
        // A full class name becomes a constant now, so the running script doesn't look up its
        // packages as fields.
        if (const Class* named = classAt(node)) {
            emit({Op::Constant, target, constant(Value(named))});
            return;
        }
        const int object = operand(node->parts[0]);
        // Leaves the whole chain if the object is null, not just this access. The list of jumps
        // belongs to the surrounding chain(), so a safe access must be inside a Chain node.
        if (node->kind == Node::SafeField) chains_.back()->push_back(jump(Op::JumpIfNull, object));
        emit({Op::GetField, target, object, site(node->text, node->parts[0])});
        return;
    }
    case Node::Chain: return chain(node, target);
    case Node::Index: {
        const int object = operand(node->parts[0], node->parts[1]);
        emit({Op::GetIndex, target, object, operand(node->parts[1])});
        return;
    }
    case Node::Call: return call(node, target);
    case Node::New: return invoke(node, target, Op::New);
    case Node::List: return list(node, target);
    case Node::Map:
        emit({Op::Map, target});
        for (const Node* entry : node->parts) put(target, entry);
        return;
    case Node::Record:
        emit({Op::Record, target});
        for (const Node* entry : node->parts) {
            const Temporaries inner(*this);
            emit({Op::SetField, target, operand(entry->parts[0]), site(entry->text)});
        }
        return;
    case Node::Function: return function(*node->lambda, target);
    case Node::Unary:
        if (node->operation == Node::Not) return booleanValue(node, target);
        emit(
            {node->operation == Node::Negate ? Op::Negate : Op::Complement, target, operand(node->parts[0])});
        return;
    case Node::Binary: return binary(node, target);
    case Node::And:
    case Node::Or: return booleanValue(node, target);
    case Node::Coalesce: {
        // The right side is only evaluated if the left side is null.
        value(node->parts[0], target);
        const int done = jump(Op::JumpUnlessNull, target);
        value(node->parts[1], target);
        patchToHere(done);
        return;
    }
    case Node::Arrow: fail("Unexpected =>");
    case Node::Range: fail("Unexpected ...");
    case Node::Is: {
        const int object = operand(node->parts[0]);
        emit({Op::Is, target, object, operand(node->parts[1])});
        return;
    }
    case Node::Cast:
        // The value is already in the target when its class is checked, and the instruction
        // changes nothing if the check succeeds.
        value(node->parts[0], target);
        emit({Op::Cast, target, operand(node->parts[1])});
        return;
    case Node::Assign: return assign(node, target);
    case Node::Increment: return increment(node, target);
    case Node::Block: return block(node, target);
    case Node::If: return ifElse(node, target);
    case Node::Switch: return switchCase(node, target);
    case Node::Try: return tryCatch(node, target);
    default:
        // Loops, jumps and declarations: their value is null.
        effect(node);
        emit({Op::Null, target});
    }
}

Value ScriptCompiler::classNamed(std::string_view name) const {
    const Class* found = Class::resolve(name);
    if (!found) fail("Unknown class: " + std::string(name));
    return Value(found);
}

bool ScriptCompiler::isRegister(const Node* node) const {
    return node->kind == Node::Local && node->variables[0]->owner == &lambda_ &&
           !node->variables[0]->isCaptured;
}

// Returns the register of a local variable directly where possible, so the caller must not write
// to the result. A copy is needed if `later`, which is evaluated afterwards, assigns something.
// Take the map entry `i => (i = 5)` with i = 1: without the copy, the key would be read after the
// assignment and be 5 instead of 1.
int ScriptCompiler::operand(const Node* node, const Node* later) {
    if (isRegister(node) && !(later && later->assigns)) return node->variables[0]->place;
    return copied(node);
}

int ScriptCompiler::copied(const Node* node) {
    const int place = newRegister();
    value(node, place);
    return place;
}

void ScriptCompiler::writeLocal(const ScriptVariable* variable, int from) {
    if (variable->owner != &lambda_)
        emit({Op::SetCapture, captureIndex(variable), from});
    else if (variable->isCaptured)
        emit({Op::SetCell, variable->place, from});
    else if (variable->place != from)
        emit({Op::Move, variable->place, from});
}

void ScriptCompiler::ifElse(const Node* node, int target) {
    Jumps no;
    jumpWhen(node->parts[0], false, no);
    into(node->parts[1], target);
    // Without `else` and without a wanted value, there is nothing to jump over. If a value is
    // wanted, the missing branch must still set it to null.
    if (!node->parts[2] && target < 0) return patchToHere(no);
    const int done = jump();
    patchToHere(no);
    if (node->parts[2])
        into(node->parts[2], target);
    else
        emit({Op::Null, target});
    patchToHere(done);
}

void ScriptCompiler::tryCatch(const Node* node, int target) {
    const int from = here();
    into(node->parts[0], target);
    // The range ends before the catch blocks, so an error in one of them goes to an outer handler
    // and not back to this one.
    const int to = here();
    Jumps done = {jump()};
    const int thrown = newRegister();
    // Added only after the body is compiled. A `try` inside the body has then added its handler
    // already, which keeps the innermost first.
    code_.handlers.push_back({from, to, here(), thrown});
    for (std::size_t i = 0; i < node->variables.size(); ++i) {
        const Temporaries temporaries(*this);
        // The first part is the body, followed by a type and a block for each catch: the second
        // catch has its type in part 3 and its block in part 4. A catch without a type takes
        // everything.
        const Node* type = node->parts[1 + 2 * i];
        int next = -1;
        if (type) {
            const int fits = newRegister();
            value(type, fits);
            emit({Op::Is, fits, thrown, fits});
            next = jump(Op::JumpUnless, fits);
        }
        ScriptVariable* variable = node->variables[i];
        variable->place = newRegister();
        emit({variable->isException ? Op::Exception : Op::Move, variable->place, thrown});
        begin(variable);
        into(node->parts[2 + 2 * i], target);
        done.push_back(jump());
        if (next >= 0) patchToHere(next);
    }
    // No catch fitted, so the value is thrown again for an outer handler.
    emit({Op::Throw, thrown});
    patchToHere(done);
}

void ScriptCompiler::call(const Node* node, int target) {
    const Node* callee = node->parts[0];
    // A method call finds the member and calls it in one instruction. A full class name looks like
    // a field access, too, but its constant is called directly.
    const bool isMethod =
        (callee->kind == Node::Field && !classAt(callee)) || callee->kind == Node::SafeField;
    invoke(node, target, isMethod ? Op::CallMethod : Op::Call);
}

void ScriptCompiler::invoke(const Node* node, int target, Op::Code code) {
    // A call puts its result into the register of the called function. If `target` is the newest register,
    // the function can be put there directly.
    const int place = target == top_ - 1 ? target : newRegister();
    const Node* callee = node->parts[0];
    value(code == Op::CallMethod ? callee->parts[0] : callee, place);
    // Jumps before the arguments are evaluated: in `a?.f(g())`, g isn't called if a is null.
    if (callee->kind == Node::SafeField && code == Op::CallMethod)
        chains_.back()->push_back(jump(Op::JumpIfNull, place));
    for (std::size_t i = 1; i < node->parts.size(); ++i) value(node->parts[i], newRegister());
    // The first part is the callee and doesn't count as an argument.
    const int count = checked(node->parts.size() - 1);
    const bool isMethod = code == Op::CallMethod;
    emit({code, place, count, isMethod ? site(callee->text, callee->parts[0]) : site(nameOf(callee))});
    if (place != target) emit({Op::Move, target, place});
}

void ScriptCompiler::chain(const Node* node, int target) {
    Jumps exits;
    // An inner chain, for example in an argument, gets its own list, so its null ends only that
    // inner chain.
    chains_.push_back(&exits);
    into(node->parts[0], target);
    chains_.pop_back();
    if (target < 0) return patchToHere(exits);
    // The normal path must skip the instruction that sets the target to null for all early exits.
    const int done = jump();
    patchToHere(exits);
    emit({Op::Null, target});
    patchToHere(done);
}

void ScriptCompiler::function(const ScriptLambda& lambda, int target) {
    ScriptCode* inner = ScriptCompiler(program_, globals_, lambda).run();
    for (const ScriptVariable* captured : lambda.captures) {
        // A variable of this function has its cell in a register here. One from further out is
        // passed on from this function's own captures, so a variable can reach a function through
        // several levels.
        const bool isHere = captured->owner == &lambda_;
        inner->captures.push_back({isHere, isHere ? captured->place : captureIndex(captured)});
    }
    code_.functions.push_back(inner);
    emit({Op::Function, target, checked(code_.functions.size() - 1)});
}

void ScriptCompiler::list(const Node* node, int target) {
    // A single loop between the brackets isn't an element, but produces the elements.
    if (node->parts.size() == 1 && isLoop(node->parts[0])) return comprehension(node->parts[0], target);
    std::size_t i = 0;
    Op::Code code = Op::List;
    // Runs at least once, so that an empty literal still creates its list. 120 elements become one
    // List with 50 and two Append with 50 and 20, and each piece uses the same registers again.
    do {
        const Temporaries temporaries(*this);
        const int first = top_;
        const std::size_t end = std::min(node->parts.size(), i + listPieceSize);
        const int count = int(end - i);
        for (; i < end; ++i) value(node->parts[i], newRegister());
        emit({code, target, first, count});
        code = Op::Append;
    } while (i < node->parts.size());
}

void ScriptCompiler::put(int map, const Node* arrow) {
    const Temporaries temporaries(*this);
    // The key is evaluated before the value, and copied if the value's expression could change it.
    const int key = operand(arrow->parts[0], arrow->parts[1]);
    emit({Op::Put, map, key, operand(arrow->parts[1])});
}

std::shared_ptr<ScriptProgram> compileScript(std::string_view text, const std::string& file) {
    auto program = std::make_shared<ScriptProgram>();
    program->file = file;
    const ScriptTree tree = parseScript(text, file);
    // Shared by the compilers of all functions, so that a number means the same global in the
    // whole program.
    ScriptWriter::Globals globals;
    program->main = ScriptCompiler(*program, globals, *tree.main).run();
    return program;
}
