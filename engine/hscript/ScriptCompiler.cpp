#include "core/core.h"
#include "hscript/ScriptCode.h"
#include "hscript/ScriptError.h"
#include "hscript/ScriptParser.h"

#include <algorithm>
#include <limits>

namespace {
using Node = ScriptNode;
using Op = ScriptOp;
using Jumps = std::vector<int>; // places that wait for their target

constexpr int mostOperands = std::numeric_limits<std::uint16_t>::max();
constexpr int batch = 50; // elements of a list that are readied at once

class Globals {
public:
    explicit Globals(std::vector<std::string>& names) : names_(names) {}
    int place(std::string_view name) {
        const auto [found, isNew] = places_.emplace(name, int(names_.size()));
        if (isNew) names_.emplace_back(name);
        return found->second;
    }

private:
    std::vector<std::string>& names_;
    std::unordered_map<std::string, int> places_;
};

// The same declaration always means the same enumeration, however often and wherever it runs.
const Class& makeEnum(const Node& node) {
    static auto& known = *new std::unordered_map<std::string, const Class*>;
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

// Compiles one function.
class Compiler {
public:
    Compiler(ScriptProgram& program, Globals& globals, const ScriptLambda& lambda)
        : program_(program), globals_(globals), lambda_(lambda), code_(program.codes.emplace_back()) {}

    ScriptCode* run() {
        code_.name = lambda_.name;
        code_.program = &program_;
        code_.parameters = int(lambda_.parameters.size());
        for (ScriptVariable* parameter : lambda_.parameters) parameter->place = reserve();
        for (std::size_t i = 0; i < lambda_.parameters.size(); ++i) {
            const int place = lambda_.parameters[i]->place;
            if (lambda_.defaults[i]) {
                const int given = jump(Op::JumpUnlessNull, place);
                value(lambda_.defaults[i], place);
                land(given);
            }
            begin(lambda_.parameters[i]);
        }
        if (lambda_.body && lambda_.givesBody) {
            const int result = reserve();
            value(lambda_.body, result);
            emit({Op::Return, result});
        } else {
            if (lambda_.body) effect(lambda_.body);
            emit({Op::ReturnNull});
        }
        return &code_;
    }

private:
    [[noreturn]] void fail(const std::string& message) const {
        throw ScriptError(thrownValue(Error(message)), program_.file, line_);
    }
    int checked(std::size_t number) const {
        if (number > std::size_t(mostOperands)) fail("The script is too large");
        return int(number);
    }

    // Instructions.
    int emit(Op op) {
        code_.ops.push_back(op);
        code_.lines.push_back(line_);
        return int(code_.ops.size()) - 1;
    }
    int here() const { return int(code_.ops.size()); }
    int jump(Op::Code code = Op::Jump, int a = 0) { return emit({code, a}); }
    void jumpTo(int target, Op::Code code = Op::Jump, int a = 0) {
        const int from = jump(code, a);
        code_.ops[from].setNumber(target - from - 1);
    }
    void land(int from) { code_.ops[from].setNumber(here() - from - 1); }
    void land(const Jumps& jumps) {
        for (const int from : jumps) land(from);
    }

    int constant(const Value& value) {
        std::string key(1, char(value.kind()));
        if (value.isText()) key += value.asText();
        if (value.isNumber()) {
            const double number = value.asNumber();
            key.append(reinterpret_cast<const char*>(&number), sizeof number);
        }
        if (value.isBool()) key += char(value.asBool());
        const bool isShared = value.isText() || value.isNumber() || value.isBool() || value.isNull();
        if (!isShared) {
            code_.constants.push_back(value);
            return checked(code_.constants.size() - 1);
        }
        const auto [found, isNew] = constants_.emplace(key, int(code_.constants.size()));
        if (isNew) code_.constants.push_back(value);
        return checked(found->second);
    }
    int site(std::string_view name, const Node* object = nullptr) {
        const std::string member(name);
        code_.sites.push_back({member, object ? pathOf(object) + "." + member : member});
        return checked(code_.sites.size() - 1);
    }
    static std::string pathOf(const Node* node) {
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
    int global(std::string_view name) { return checked(globals_.place(name)); }

    // Registers.
    int reserve() {
        const int place = top_++;
        code_.registers = std::max(code_.registers, checked(top_));
        return place;
    }
    // What was reserved meanwhile is free again at the end.
    struct Temporaries {
        explicit Temporaries(Compiler& compiler) : compiler(compiler), top(compiler.top_) {}
        ~Temporaries() {
            compiler.top_ = top;
            for (auto& open = compiler.open_; !open.empty(); open.pop_back()) {
                ScriptCode::Local& local = compiler.code_.locals[open.back()];
                if (local.place < top) break;
                local.to = compiler.here();
            }
        }
        Compiler& compiler;
        int top;
    };
    bool isRegister(const Node* node) const {
        return node->kind == Node::Local && node->variables[0]->owner == &lambda_ &&
               !node->variables[0]->isCaptured;
    }
    // Any register that holds the value. `later` runs before the value is used.
    int operand(const Node* node, const Node* later = nullptr) {
        if (isRegister(node) && !(later && later->assigns)) return node->variables[0]->place;
        const int place = reserve();
        value(node, place);
        return place;
    }
    int captureIndex(const ScriptVariable* variable) const { return lambda_.captureIndex.at(variable); }

    // A new variable that has its value already.
    void begin(ScriptVariable* variable) {
        if (variable->isCaptured) emit({Op::NewCell, variable->place});
        open_.push_back(int(code_.locals.size()));
        code_.locals.push_back(
            {std::string(variable->name), variable->place, here(), std::numeric_limits<int>::max()});
    }
    void writeLocal(const ScriptVariable* variable, int from) {
        if (variable->owner != &lambda_)
            emit({Op::SetCapture, captureIndex(variable), from});
        else if (variable->isCaptured)
            emit({Op::SetCell, variable->place, from});
        else if (variable->place != from)
            emit({Op::Move, variable->place, from});
    }

    struct Line {
        Line(Compiler& compiler, int line) : compiler(compiler), before(compiler.line_) {
            compiler.line_ = line;
        }
        ~Line() { compiler.line_ = before; }
        Compiler& compiler;
        int before;
    };

    // Runs the node for what it does.
    void effect(const Node* node) {
        const Line line(*this, node->line);
        const Temporaries temporaries(*this);
        switch (node->kind) {
        case Node::Constant:
        case Node::Local: return;
        case Node::Block: return block(node, -1);
        case Node::If: return choose(node, -1);
        case Node::Switch: return select(node, -1);
        case Node::Try: return attempt(node, -1);
        case Node::Assign: return assign(node, -1);
        case Node::Increment: return increment(node, -1);
        case Node::Chain: return chain(node, -1);
        case Node::While:
        case Node::DoWhile:
        case Node::For: return loop(node, [&](const Node* body) { effect(body); });
        case Node::Break:
        case Node::Continue: {
            if (loops_.empty())
                fail(node->kind == Node::Break ? "Break outside loop" : "Continue outside loop");
            Loop& loop = *loops_.back();
            (node->kind == Node::Break ? loop.breaks : loop.continues).push_back(jump());
            return;
        }
        case Node::Return: return leave(node->parts[0]);
        case Node::Throw: emit({Op::Throw, operand(node->parts[0])}); return;
        case Node::GlobalVar:
        case Node::GlobalFunction: {
            const int place = reserve();
            if (node->parts[0])
                value(node->parts[0], place);
            else
                emit({Op::Null, place});
            emit({Op::Declare, place, global(node->text), node->value.toBool()});
            return;
        }
        case Node::Import:
            emit({Op::Import, constant(std::string(node->text)), constant(node->value)});
            return;
        case Node::Using: emit({Op::Using, constant(std::string(node->text))}); return;
        case Node::Enum: emit({Op::Enum, constant(Value(&makeEnum(*node)))}); return;
        default: value(node, reserve());
        }
    }

    void leave(const Node* result) {
        const Temporaries temporaries(*this);
        if (!result) {
            emit({Op::ReturnNull});
        } else if (result->kind == Node::If) {
            Jumps no;
            jumpWhen(result->parts[0], false, no);
            leave(result->parts[1]);
            land(no);
            leave(result->parts[2]);
        } else {
            emit({Op::Return, operand(result)});
        }
    }

    // Variables outlive the node that declares them, up to the end of their block.
    void declaration(const Node* node) {
        const Line line(*this, node->line);
        ScriptVariable* variable = node->variables[0];
        const int place = reserve();
        if (node->kind == Node::LocalFunction) {
            // The function may call itself, so its variable comes first.
            variable->place = place;
            emit({Op::Null, place});
            begin(variable);
            const Temporaries temporaries(*this);
            const int made = variable->isCaptured ? reserve() : place;
            value(node->parts[0], made);
            writeLocal(variable, made);
            return;
        }
        if (node->parts[0])
            value(node->parts[0], place);
        else
            emit({Op::Null, place});
        variable->place = place;
        begin(variable);
    }

    // `target` is -1 where nobody wants the value.
    void block(const Node* node, int target) {
        const Temporaries temporaries(*this);
        for (std::size_t i = 0; i < node->parts.size(); ++i) {
            const Node* part = node->parts[i];
            if (part->kind == Node::Var || part->kind == Node::LocalFunction) {
                declaration(part);
                if (i + 1 == node->parts.size() && target >= 0) emit({Op::Null, target});
            } else if (i + 1 == node->parts.size()) {
                into(part, target);
            } else {
                effect(part);
            }
        }
        if (node->parts.empty() && target >= 0) emit({Op::Null, target});
    }
    void into(const Node* node, int target) {
        if (target >= 0)
            value(node, target);
        else
            effect(node);
    }

    // Puts the value into a register, which must be a new one where `writesEarly` says so.
    void value(const Node* node, int target) {
        const Line line(*this, node->line);
        const Temporaries temporaries(*this);
        switch (node->kind) {
        case Node::Constant:
            if (node->value.isNull()) {
                emit({Op::Null, target});
            } else if (node->value.isInt()) {
                Op op(Op::Integer, target);
                op.setNumber(node->value.asInt());
                emit(op);
            } else {
                emit({Op::Constant, target, constant(node->value)});
            }
            return;
        case Node::Template: return join(node, target);
        case Node::Pattern: {
            const int place = reserve();
            emit({Op::Constant, place, constant(classNamed("EReg"))});
            emit({Op::Constant, reserve(), constant(std::string(node->text))});
            emit({Op::Constant, reserve(), constant(node->value)});
            emit({Op::New, place, 2});
            emit({Op::Move, target, place});
            return;
        }
        case Node::Local: {
            const ScriptVariable* variable = node->variables[0];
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
            if (const Class* named = classAt(node)) {
                emit({Op::Constant, target, constant(Value(named))});
                return;
            }
            const int object = operand(node->parts[0]);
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
        case Node::Function: {
            ScriptCode* inner = Compiler(program_, globals_, *node->lambda).run();
            for (const ScriptVariable* captured : node->lambda->captures) {
                const bool isHere = captured->owner == &lambda_;
                inner->captures.push_back({isHere, isHere ? captured->place : captureIndex(captured)});
            }
            code_.functions.push_back(inner);
            emit({Op::Function, target, checked(code_.functions.size() - 1)});
            return;
        }
        case Node::Unary:
            if (node->operation == Node::Not) return decide(node, target);
            emit({node->operation == Node::Negate ? Op::Negate : Op::Complement, target,
                  operand(node->parts[0])});
            return;
        case Node::Binary:
            if (node->operation >= Node::Equal) return decide(node, target);
            if (node->operation == Node::Add && isText(node)) return join(node, target);
            calculate(node->operation, target, operand(node->parts[0], node->parts[1]), node->parts[1]);
            return;
        case Node::And:
        case Node::Or: return decide(node, target);
        case Node::Coalesce: {
            value(node->parts[0], target);
            const int done = jump(Op::JumpUnlessNull, target);
            value(node->parts[1], target);
            land(done);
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
            value(node->parts[0], target);
            emit({Op::Cast, target, operand(node->parts[1])});
            return;
        case Node::Assign: return assign(node, target);
        case Node::Increment: return increment(node, target);
        case Node::Block: return block(node, target);
        case Node::If: return choose(node, target);
        case Node::Switch: return select(node, target);
        case Node::Try: return attempt(node, target);
        default:
            // Loops, jumps and declarations: their value is null.
            effect(node);
            emit({Op::Null, target});
        }
    }
    // Whether value() may write the register before it has read all that the node reads.
    static bool writesEarly(const Node* node) {
        switch (node->kind) {
        case Node::Constant:
        case Node::Template:
        case Node::Local:
        case Node::Global:
        case Node::Field:
        case Node::Index:
        case Node::Function:
        case Node::Is:
        case Node::Unary:
        case Node::Binary: return false;
        default: return true;
        }
    }

    Value classNamed(std::string_view name) const {
        const Class* found = Class::resolve(name);
        if (!found) fail("Unknown class: " + std::string(name));
        return Value(found);
    }
    // The class that a full name such as `flixel.util.FlxColor` means.
    static const Class* classAt(const Node* node) {
        if (node->kind != Node::Field || node->text.empty() || node->text[0] < 'A' || node->text[0] > 'Z')
            return nullptr;
        std::string path(node->text);
        for (node = node->parts[0]; node->kind == Node::Field; node = node->parts[0])
            path.insert(0, std::string(node->text) + ".");
        if (node->kind != Node::Global) return nullptr;
        return Class::resolve(std::string(node->text) + "." + path);
    }

    // Arithmetic. The right side may be a constant.
    void calculate(Node::Operation operation, int target, int left, const Node* right) {
        const auto code = Op::Code(Op::Add + (operation - Node::Add));
        const bool hasConstant = operation <= Node::Modulo && right->kind == Node::Constant;
        if (hasConstant)
            emit({Op::Code(code - Op::Add + Op::AddConstant), target, left, constant(right->value)});
        else
            emit({code, target, left, operand(right)});
    }

    // Text that is joined from many parts is built once.
    static bool isText(const Node* node) {
        for (; node->kind == Node::Binary && node->operation == Node::Add; node = node->parts[0])
            if (isText(node->parts[1])) return true;
        return node->kind == Node::Template || (node->kind == Node::Constant && node->value.isText());
    }
    void joined(const Node* node, std::vector<const Node*>& parts) {
        if (node->kind == Node::Template) {
            parts.insert(parts.end(), node->parts.begin(), node->parts.end());
            return;
        }
        // `1 + 2 + "a"` is "3a": only what stands right of the first text is joined part by part.
        const bool isSum = node->kind == Node::Binary && node->operation == Node::Add;
        if (isSum && (isText(node->parts[0]) || isText(node->parts[1]))) {
            joined(node->parts[0], parts);
            if (isText(node->parts[1]))
                joined(node->parts[1], parts);
            else
                parts.push_back(node->parts[1]);
            return;
        }
        parts.push_back(node);
    }
    // Whether it may change an object that something else holds.
    static bool mayChange(const Node* node) {
        if (!node) return false;
        if (node->kind == Node::Call || node->kind == Node::New || node->kind == Node::Assign ||
            node->kind == Node::Increment)
            return true;
        return std::ranges::any_of(node->parts, &mayChange);
    }
    void join(const Node* node, int target) {
        std::vector<const Node*> parts;
        joined(node, parts);
        int first = -1;
        int count = 0;
        bool holdsValues = false;
        for (const Node* part : parts) {
            // A list reads as it was before the next part changes it.
            if (count == batch || (holdsValues && mayChange(part))) {
                emit({Op::Join, first, first, count});
                top_ = first + 1;
                count = 1;
                holdsValues = false;
            }
            const int place = reserve();
            if (count++ == 0) first = place;
            value(part, place);
            holdsValues |= part->kind != Node::Constant;
        }
        emit({Op::Join, target, std::max(first, 0), count});
    }

    // Conditions.
    void decide(const Node* node, int target) {
        Jumps no;
        jumpWhen(node, false, no);
        emit({Op::Constant, target, constant(true)});
        const int done = jump();
        land(no);
        emit({Op::Constant, target, constant(false)});
        land(done);
    }
    void jumpWhen(const Node* node, bool wanted, Jumps& jumps) {
        const Line line(*this, node->line);
        const Temporaries temporaries(*this);
        if (node->kind == Node::Unary && node->operation == Node::Not)
            return jumpWhen(node->parts[0], !wanted, jumps);
        if (node->kind == Node::And || node->kind == Node::Or) {
            // The outcome of the left side that settles it.
            const bool settles = node->kind == Node::Or;
            if (settles == wanted) {
                jumpWhen(node->parts[0], wanted, jumps);
                return jumpWhen(node->parts[1], wanted, jumps);
            }
            Jumps settled;
            jumpWhen(node->parts[0], settles, settled);
            jumpWhen(node->parts[1], wanted, jumps);
            return land(settled);
        }
        if (node->kind == Node::Binary && node->operation >= Node::Equal) {
            compare(node, wanted);
        } else if (node->kind == Node::Constant) {
            if (node->value.toBool() != wanted) return;
        } else {
            jumps.push_back(jump(wanted ? Op::JumpIf : Op::JumpUnless, operand(node)));
            return;
        }
        jumps.push_back(jump());
    }
    void compare(const Node* node, bool wanted) {
        const Node* left = node->parts[0];
        const Node* right = node->parts[1];
        const int first = operand(left, right);
        Node::Operation operation = node->operation;
        if (operation == Node::NotEqual) {
            operation = Node::Equal;
            wanted = !wanted;
        }
        if (right->kind == Node::Constant) {
            const Op::Code code = operation == Node::Equal       ? Op::EqualConstant
                                  : operation == Node::Less      ? Op::LessConstant
                                  : operation == Node::LessEqual ? Op::LessEqualConstant
                                  : operation == Node::Greater   ? Op::GreaterConstant
                                                                 : Op::GreaterEqualConstant;
            emit({code, wanted, first, constant(right->value)});
            return;
        }
        const int second = operand(right);
        const bool isSwapped = operation == Node::Greater || operation == Node::GreaterEqual;
        const Op::Code code = operation == Node::Equal                                ? Op::Equal
                              : operation == Node::Less || operation == Node::Greater ? Op::Less
                                                                                      : Op::LessEqual;
        emit({code, wanted, isSwapped ? second : first, isSwapped ? first : second});
    }

    void choose(const Node* node, int target) {
        Jumps no;
        jumpWhen(node->parts[0], false, no);
        into(node->parts[1], target);
        if (!node->parts[2] && target < 0) return land(no);
        const int done = jump();
        land(no);
        if (node->parts[2])
            into(node->parts[2], target);
        else
            emit({Op::Null, target});
        land(done);
    }

    // Calls.
    void call(const Node* node, int target) {
        const Node* callee = node->parts[0];
        const bool isMethod =
            (callee->kind == Node::Field && !classAt(callee)) || callee->kind == Node::SafeField;
        invoke(node, target, isMethod ? Op::CallMethod : Op::Call);
    }
    void invoke(const Node* node, int target, Op::Code code) {
        // The result comes where the function was: into the target, if that is the newest register.
        const int place = target == top_ - 1 ? target : reserve();
        const Node* callee = node->parts[0];
        value(code == Op::CallMethod ? callee->parts[0] : callee, place);
        if (callee->kind == Node::SafeField && code == Op::CallMethod)
            chains_.back()->push_back(jump(Op::JumpIfNull, place));
        for (std::size_t i = 1; i < node->parts.size(); ++i) value(node->parts[i], reserve());
        const int count = checked(node->parts.size() - 1);
        const bool isMethod = code == Op::CallMethod;
        emit({code, place, count, isMethod ? site(callee->text, callee->parts[0]) : site(nameOf(callee))});
        if (place != target) emit({Op::Move, target, place});
    }
    // What an error of the call names.
    static std::string_view nameOf(const Node* callee) {
        return callee->text.empty() ? std::string_view("function") : callee->text;
    }
    void chain(const Node* node, int target) {
        Jumps exits;
        chains_.push_back(&exits);
        into(node->parts[0], target);
        chains_.pop_back();
        if (target < 0) return land(exits);
        const int done = jump();
        land(exits);
        emit({Op::Null, target});
        land(done);
    }

    // Lists and maps.
    void list(const Node* node, int target) {
        if (node->parts.size() == 1 &&
            (node->parts[0]->kind == Node::For || node->parts[0]->kind == Node::While ||
             node->parts[0]->kind == Node::DoWhile)) {
            emit({collectsPairs(node->parts[0]) ? Op::Map : Op::List, target});
            return collect(node->parts[0], target);
        }
        std::size_t i = 0;
        Op::Code code = Op::List;
        do {
            const Temporaries temporaries(*this);
            const int first = top_;
            const std::size_t end = std::min(node->parts.size(), i + batch);
            const int count = int(end - i);
            for (; i < end; ++i) value(node->parts[i], reserve());
            emit({code, target, first, count});
            code = Op::Append;
        } while (i < node->parts.size());
    }
    void put(int map, const Node* arrow) {
        const Temporaries temporaries(*this);
        const int key = operand(arrow->parts[0], arrow->parts[1]);
        emit({Op::Put, map, key, operand(arrow->parts[1])});
    }
    // What a comprehension collects stands at the end of its loop's body.
    static bool collectsPairs(const Node* node) {
        while (node) {
            switch (node->kind) {
            case Node::For:
            case Node::While: node = node->parts[1]; break;
            case Node::DoWhile: node = node->parts[0]; break;
            case Node::If: node = node->parts[1]; break;
            case Node::Block: node = node->parts.empty() ? nullptr : node->parts.back(); break;
            default: return node->kind == Node::Arrow;
            }
        }
        return false;
    }
    void collect(const Node* node, int target) {
        const Line line(*this, node->line);
        const Temporaries temporaries(*this);
        switch (node->kind) {
        case Node::For:
        case Node::While:
        case Node::DoWhile: return loop(node, [&](const Node* body) { collect(body, target); });
        case Node::If: {
            Jumps no;
            jumpWhen(node->parts[0], false, no);
            collect(node->parts[1], target);
            if (!node->parts[2]) return land(no);
            const int done = jump();
            land(no);
            collect(node->parts[2], target);
            return land(done);
        }
        case Node::Block:
            for (const Node* part : node->parts) {
                if (part->kind == Node::Var || part->kind == Node::LocalFunction)
                    declaration(part);
                else if (part == node->parts.back())
                    collect(part, target);
                else
                    effect(part);
            }
            return;
        case Node::Break:
        case Node::Continue: return effect(node);
        case Node::Arrow: return put(target, node);
        default: emit({Op::Append, target, operand(node), 1});
        }
    }

    // Loops.
    struct Loop {
        Jumps breaks, continues;
    };
    template<class Body> void loop(const Node* node, Body body) {
        Loop loop;
        loops_.push_back(&loop);
        if (node->kind == Node::For) {
            walk(node, loop, body);
        } else if (node->kind == Node::While) {
            // The condition stands at the end, so that a round has one jump.
            const int first = jump();
            const int start = here();
            body(node->parts[1]);
            land(loop.continues);
            land(first);
            repeatWhile(node->parts[0], start);
        } else {
            const int start = here();
            body(node->parts[0]);
            land(loop.continues);
            repeatWhile(node->parts[1], start);
        }
        loops_.pop_back();
        land(loop.breaks);
    }
    void repeatWhile(const Node* condition, int start) {
        Jumps again;
        jumpWhen(condition, true, again);
        for (const int from : again) code_.ops[from].setNumber(start - from - 1);
    }
    template<class Body> void walk(const Node* node, Loop& loop, Body body) {
        const Node* iterable = node->parts[0];
        const bool isRange = iterable->kind == Node::Range;
        const bool isPairs = node->variables.size() == 2;
        const int state = reserve();
        if (isRange) {
            if (isPairs) fail("A range has no keys");
            value(iterable->parts[0], state);
            value(iterable->parts[1], reserve());
            emit({Op::Range, state});
        } else {
            value(iterable, state);
            reserve();
            reserve();
            emit({Op::Walk, state, isPairs});
        }
        for (ScriptVariable* variable : node->variables) variable->place = reserve();
        const int first = jump();
        const int start = here();
        for (ScriptVariable* variable : node->variables) begin(variable);
        body(node->parts[1]);
        land(loop.continues);
        land(first);
        jumpTo(start, isRange ? Op::NextRound : isPairs ? Op::NextPair : Op::NextItem, state);
    }

    // Assignments.
    void assign(const Node* node, int target) {
        const Node* place = node->parts[0];
        const Node* right = node->parts[1];
        if (place->kind == Node::Local) {
            const ScriptVariable* variable = place->variables[0];
            const bool isDirect = isRegister(place);
            if (node->operation == Node::None) {
                const int result = isDirect && !writesEarly(right) ? variable->place : reserve();
                value(right, result);
                writeLocal(variable, result);
                finish(result, target);
                return;
            }
            const int result = isDirect ? variable->place : reserve();
            if (!isDirect) value(place, result);
            if (node->operation == Node::Default) {
                const int done = jump(Op::JumpUnlessNull, result);
                const int other = reserve();
                value(right, other);
                emit({Op::Move, result, other});
                land(done);
            } else {
                calculate(node->operation, result, operand(place, right), right);
            }
            writeLocal(variable, result);
            finish(result, target);
            return;
        }
        const Spot spot = open(place, right);
        const int result = reserve();
        if (node->operation == Node::None) {
            // Read where it is, if that can be.
            const int from = isRegister(right) ? operand(right) : (value(right, result), result);
            write(spot, from);
            if (target >= 0) reread(spot, from, target);
            return;
        }
        read(spot, result);
        int done = -1;
        if (node->operation == Node::Default) {
            done = jump(Op::JumpUnlessNull, result);
            value(right, result);
        } else {
            calculate(node->operation, result, result, right);
        }
        write(spot, result);
        if (done >= 0) land(done);
        if (target >= 0) emit({Op::Move, target, result});
    }
    void finish(int result, int target) {
        if (target >= 0 && target != result) emit({Op::Move, target, result});
    }
    void increment(const Node* node, int target) {
        const Node* place = node->parts[0];
        const int one = constant(1);
        const Op::Code code = node->operation == Node::Add ? Op::AddConstant : Op::SubtractConstant;
        const bool givesOld = target >= 0 && !node->isPrefix;
        if (isRegister(place)) {
            const int variable = place->variables[0]->place;
            if (givesOld && target != variable) emit({Op::Move, target, variable});
            emit({code, variable, variable, one});
            if (!givesOld) finish(variable, target);
            return;
        }
        const int result = reserve();
        if (place->kind == Node::Local) {
            value(place, result);
            if (givesOld) emit({Op::Move, target, result});
            emit({code, result, result, one});
            writeLocal(place->variables[0], result);
        } else {
            const Spot spot = open(place, nullptr);
            read(spot, result);
            if (givesOld) emit({Op::Move, target, result});
            emit({code, result, result, one});
            write(spot, result);
        }
        if (!givesOld) finish(result, target);
    }

    // A global, member or element to be read and written: its object and index are evaluated once.
    struct Spot {
        const Node* node;
        int object = 0;
        int index = 0; // a register, or the number of a site or global
    };
    Spot open(const Node* node, const Node* later) {
        if (node->kind == Node::Global) return {node, 0, global(node->text)};
        if (node->kind == Node::Index) {
            // Both are read after the right side has run.
            const bool changes = (later && later->assigns) || node->parts[1]->assigns;
            const int object = changes ? copied(node->parts[0]) : operand(node->parts[0]);
            return {node, object, later && later->assigns ? copied(node->parts[1]) : operand(node->parts[1])};
        }
        const int object = operand(node->parts[0], later);
        if (node->kind == Node::SafeField) chains_.back()->push_back(jump(Op::JumpIfNull, object));
        return {node, object, site(node->text, node->parts[0])};
    }
    int copied(const Node* node) {
        const int place = reserve();
        value(node, place);
        return place;
    }
    void read(const Spot& spot, int target) {
        if (spot.node->kind == Node::Global)
            emit({Op::GetGlobal, target, spot.index});
        else if (spot.node->kind == Node::Index)
            emit({Op::GetIndex, target, spot.object, spot.index});
        else
            emit({Op::GetField, target, spot.object, spot.index});
    }
    void write(const Spot& spot, int from) {
        if (spot.node->kind == Node::Global)
            emit({Op::SetGlobal, from, spot.index});
        else if (spot.node->kind == Node::Index)
            emit({Op::SetIndex, spot.object, spot.index, from});
        else
            emit({Op::SetField, spot.object, from, spot.index});
    }
    // A write to a member gives what its setter made of the value.
    void reread(const Spot& spot, int from, int target) {
        if (spot.node->kind == Node::Field || spot.node->kind == Node::SafeField)
            read(spot, target);
        else
            finish(from, target);
    }

    // try and switch.
    void attempt(const Node* node, int target) {
        const int from = here();
        into(node->parts[0], target);
        const int to = here();
        Jumps done = {jump()};
        const int thrown = reserve();
        code_.handlers.push_back({from, to, here(), thrown});
        for (std::size_t i = 0; i < node->variables.size(); ++i) {
            const Temporaries temporaries(*this);
            const Node* type = node->parts[1 + 2 * i];
            int next = -1;
            if (type) {
                const int fits = reserve();
                value(type, fits);
                emit({Op::Is, fits, thrown, fits});
                next = jump(Op::JumpUnless, fits);
            }
            ScriptVariable* variable = node->variables[i];
            variable->place = reserve();
            emit({variable->isException ? Op::Exception : Op::Move, variable->place, thrown});
            begin(variable);
            into(node->parts[2 + 2 * i], target);
            done.push_back(jump());
            if (next >= 0) land(next);
        }
        emit({Op::Throw, thrown});
        land(done);
    }

    void select(const Node* node, int target) {
        const int subject = copied(node->parts[0]);
        Jumps done;
        for (std::size_t i = 1; i < node->parts.size(); ++i) {
            const Temporaries temporaries(*this);
            const Node* entry = node->parts[i];
            Jumps otherwise;
            match(entry->parts[0], subject, otherwise);
            if (entry->parts[1]) jumpWhen(entry->parts[1], false, otherwise);
            into(entry->parts[2], target);
            done.push_back(jump());
            land(otherwise);
        }
        if (target >= 0) emit({Op::Null, target});
        land(done);
    }
    // Goes on when the value matches.
    void match(const Node* pattern, int subject, Jumps& otherwise) {
        const Line line(*this, pattern->line);
        switch (pattern->kind) {
        case Node::AnyPattern: return;
        case Node::BindPattern: {
            ScriptVariable* variable = pattern->variables[0];
            if (variable->place < 0) variable->place = reserve();
            emit({Op::Move, variable->place, subject});
            return begin(variable);
        }
        case Node::EitherPattern: {
            Jumps matched;
            for (const Node* part : pattern->parts) {
                if (part == pattern->parts.back()) {
                    match(part, subject, otherwise);
                    break;
                }
                Jumps next;
                match(part, subject, next);
                matched.push_back(jump());
                land(next);
            }
            return land(matched);
        }
        case Node::ListPattern:
            emit({Op::IsList, subject, checked(pattern->parts.size())});
            otherwise.push_back(jump());
            return elements(pattern, 0, subject, otherwise);
        case Node::RecordPattern:
            otherwise.push_back(jump(Op::JumpIfNull, subject));
            for (const Node* entry : pattern->parts) {
                const int field = reserve();
                emit({Op::GetField, field, subject, site(entry->text)});
                match(entry->parts[0], field, otherwise);
            }
            return;
        case Node::EnumPattern: {
            const int found = reserve();
            if (pattern->parts.size() > 1) {
                emit({Op::EnumArguments, found, subject, constant(std::string(pattern->text))});
                otherwise.push_back(jump(Op::JumpIfNull, found));
                return elements(pattern, 1, found, otherwise);
            }
            // A bare name means a value of the subject's own enumeration before anything else.
            emit({Op::Constructor, found, subject, constant(std::string(pattern->text))});
            const int known = jump(Op::JumpUnlessNull, found);
            value(pattern->parts[0], found);
            land(known);
            emit({Op::Equal, false, subject, found});
            otherwise.push_back(jump());
            return;
        }
        default:
            if (pattern->kind == Node::Constant) {
                emit({Op::EqualConstant, false, subject, constant(pattern->value)});
            } else {
                const int other = copied(pattern);
                emit({Op::Equal, false, subject, other});
            }
            otherwise.push_back(jump());
        }
    }
    void elements(const Node* pattern, std::size_t first, int list, Jumps& otherwise) {
        for (std::size_t i = first; i < pattern->parts.size(); ++i) {
            if (pattern->parts[i]->kind == Node::AnyPattern) continue;
            const int index = reserve();
            Op op(Op::Integer, index);
            op.setNumber(int(i - first));
            emit(op);
            emit({Op::GetIndex, index, list, index});
            match(pattern->parts[i], index, otherwise);
        }
    }

    ScriptProgram& program_;
    Globals& globals_;
    const ScriptLambda& lambda_;
    ScriptCode& code_;
    int line_ = 0;
    int top_ = 0; // the next free register
    std::unordered_map<std::string, int> constants_;
    std::vector<int> open_; // variables that are there now
    std::vector<Loop*> loops_;
    std::vector<Jumps*> chains_;
};
}

std::shared_ptr<ScriptProgram> compileScript(std::string_view text, const std::string& file) {
    auto program = std::make_shared<ScriptProgram>();
    program->file = file;
    const ScriptTree tree = parseScript(text, file);
    Globals globals(program->globals);
    program->main = Compiler(*program, globals, *tree.main).run();
    return program;
}
