// Compiled scripts: instructions that work on numbered registers.
#pragma once

#include "core/Class.h"
#include "core/Value.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

// An instruction with the operands a, b and c. Below, R is a register, K a constant, S a ScriptSite, and • an
// operator.
struct ScriptOp {
    enum Code : std::uint16_t {
        Move,       // R[a] = R[b]
        Constant,   // R[a] = K[b]
        Integer,    // R[a] = number()
        Null,       // R[a] = null
        GetGlobal,  // R[a] = global b
        SetGlobal,  // global b = R[a]
        Declare,    // declares global b with the value R[a]; c: whether it is final
        NewCell,    // moves R[a] into a new ScriptCell and puts the cell into R[a]
        GetCell,    // R[a] = the value in the cell R[b]
        SetCell,    // the value in the cell R[a] = R[b]
        GetCapture, // R[a] = the value in the captured cell b
        SetCapture, // the value in the captured cell a = R[b]
        GetField,   // R[a] = R[b].S[c]
        SetField,   // R[a].S[c] = R[b]
        GetIndex,   // R[a] = R[b][R[c]]
        SetIndex,   // R[a][R[b]] = R[c]
        // R[a] = R[b] • R[c]
        Add,
        Subtract,
        Multiply,
        Divide,
        Modulo,
        BitAnd,
        BitOr,
        BitXor,
        ShiftLeft,
        ShiftRight,
        ShiftRightUnsigned,
        // R[a] = R[b] • K[c]
        AddConstant,
        SubtractConstant,
        MultiplyConstant,
        DivideConstant,
        ModuloConstant,
        // R[a] = • R[b]
        Negate,
        Not,
        Complement,
        Join, // R[a] = c registers from R[b] on, joined as text
        // Compares R[b] with R[c]. If the result is a (0 or 1), takes the jump in the next instruction, else
        // skips it.
        Equal,
        Less,
        LessEqual,
        // The same with K[c] instead of R[c].
        EqualConstant,
        LessConstant,
        LessEqualConstant,
        GreaterConstant,
        GreaterEqualConstant,
        Jump,
        JumpIf, // jumps if R[a] is true
        JumpUnless,
        JumpIfNull,
        JumpUnlessNull,
        Call,       // R[a] = R[a](…), with b arguments from R[a + 1] on
        CallMethod, // R[a] = R[a].S[c](…), with the same arguments
        New,        // R[a] = new R[a](…), with the same arguments
        Return,     // returns R[a]
        ReturnNull,
        Function, // R[a] = a new function with the inner code b
        List,     // R[a] = a list of c registers from R[b] on
        Append,   // adds c registers from R[b] on to the list R[a]
        Map,
        Put, // R[a][R[b]] = R[c] in a map
        Record,
        Range,     // converts R[a] and R[a + 1] to whole numbers
        NextRound, // if R[a] < R[a + 1]: R[a + 2] = R[a]++, and jumps
        Walk,      // prepares a loop over R[a], with its state in R[a] to R[a + 2]; b: with keys
        NextItem,  // if there is another item: R[a + 3] = item, and jumps
        NextPair,  // the same with the key in R[a + 3] and the value in R[a + 4]
        Throw,
        Exception,     // R[a] = the thrown value R[b] as an Exception
        Is,            // R[a] = whether R[b] is of class R[c]
        Cast,          // throws unless R[a] is null or of class R[b]
        Constructor,   // R[a] = the value called K[c] in R[b]'s enumeration, or null
        EnumArguments, // R[a] = the arguments of the enumeration value R[b] if it is called K[c], else null
        IsList,        // if R[a] isn't a list of length b, takes the jump in the next instruction
        Import,        // imports the path K[a]; K[b]: the name after `as`, or null
        Using,
        Enum // declares the enumeration K[a]
    };
    ScriptOp(Code code, int a = 0, int b = 0, int c = 0)
        : code(code), a(std::uint16_t(a)), b(std::uint16_t(b)), c(std::uint16_t(c)) {}
    Code code;
    std::uint16_t a, b, c;

    // A jump distance or a whole number, stored in b and c together.
    int number() const { return int(b | std::uint32_t(c) << 16); }
    void setNumber(int number) {
        b = std::uint16_t(number);
        c = std::uint16_t(std::uint32_t(number) >> 16);
    }
};

// A place in the code where a member is accessed by name. Caches the member for the class that was last used.
struct ScriptSite {
    std::string name;
    std::string path; // the member with its object, as written in the script, for error messages
    const Class* type = nullptr;
    const Class::Member* member = nullptr;
    // The same as `type` if instances of that class have the member and it can be read, else null. So one
    // comparison tells whether `member` fits a value.
    const Class* instanceType = nullptr;
    std::ptrdiff_t offset = 0;
    Class::Member::Storage storage = Class::Member::Other;
    bool isStatic = false;
    bool passesErrors = false;
};

struct ScriptProgram;

struct ScriptCode {
    std::string name;
    const ScriptProgram* program = nullptr;
    int parameters = 0;
    int registers = 0;
    std::vector<ScriptOp> ops;
    std::vector<int> lines; // for each instruction, its line in the script
    std::vector<Value> constants;
    std::vector<ScriptSite> sites;
    std::vector<ScriptCode*> functions;
    // Where a new function with this code gets its captured cells: from the registers or from the captures of
    // the function that creates it.
    struct Capture {
        bool isRegister;
        int place;
    };
    std::vector<Capture> captures;
    // The local variables, for Interp::locals(). Each exists from the instruction `from` to the instruction
    // `to`.
    struct Local {
        std::string name;
        int place;
        int from, to;
    };
    std::vector<Local> locals;
    // The `try` blocks, innermost first. If an instruction between `from` and `to` throws, the value goes
    // into the register `thrown`, and the code continues at `target`.
    struct Handler {
        int from, to, target, thrown;
    };
    std::vector<Handler> handlers;
};

struct ScriptProgram {
    std::string file;
    std::vector<std::string> globals; // names of the globals that the code uses, by number
    std::deque<ScriptCode> codes;
    ScriptCode* main = nullptr;
};

// Throws a ScriptError if the text has a syntax error.
std::shared_ptr<ScriptProgram> compileScript(std::string_view text, const std::string& file);
