// Writes the instructions of one function and assigns its registers.
#pragma once

#include "hscript/ScriptCode.h"
#include "hscript/ScriptTree.h"

class ScriptWriter {
public:
    // The number of each global of the program, by name.
    using Globals = std::unordered_map<std::string, int>;

protected:
    using Node = ScriptNode;
    using Op = ScriptOp;
    using Jumps = std::vector<int>; // indices of jumps whose target isn't known yet

    ScriptWriter(ScriptProgram& program, Globals& globals)
        : program_(program), globals_(globals), code_(program.codes.emplace_back()) {}

    // Sets the line of the script for the instructions and errors that follow, until this object is
    // destroyed.
    struct Line {
        Line(ScriptWriter& writer, int line) : writer(writer), before(writer.line_) { writer.line_ = line; }
        ~Line() { writer.line_ = before; }
        ScriptWriter& writer;
        int before;
    };
    [[noreturn]] void fail(const std::string& message) const;
    // Returns the number if it is small enough for an operand, else fails.
    int checked(std::size_t number) const;

    // Adds an instruction and returns its index.
    int emit(Op op);
    int here() const { return int(code_.ops.size()); }
    int jump(Op::Code code = Op::Jump, int a = 0) { return emit({code, a}); }
    void jumpTo(int target, Op::Code code = Op::Jump, int a = 0) { patchJump(jump(code, a), target); }
    // Set the target of the jump at the index `from`. patchToHere() sets it to the next instruction that is
    // added.
    void patchJump(int from, int target) { code_.ops[from].setNumber(target - from - 1); }
    void patchToHere(int from) { patchJump(from, here()); }
    void patchToHere(const Jumps& jumps);

    // Return the number by which an instruction refers to the constant, site or global.
    int constant(const Value& value);
    int site(std::string_view name, const Node* object = nullptr);
    int global(std::string_view name);

    int newRegister();
    // Frees all registers that were reserved since this object was created.
    struct Temporaries {
        explicit Temporaries(ScriptWriter& writer) : writer(writer), top(writer.top_) {}
        ~Temporaries() { writer.releaseRegisters(top); }
        ScriptWriter& writer;
        int top;
    };
    // Starts the scope of a variable whose register already has its value.
    void begin(ScriptVariable* variable);

    ScriptProgram& program_;
    Globals& globals_;
    ScriptCode& code_;
    int top_ = 0; // the next free register

private:
    void releaseRegisters(int top);

    int line_ = 0;
    std::unordered_map<std::string, int> constants_;
    std::vector<int> open_; // variables in scope, as indices of code_.locals
};
