// Compiled scripts: short instructions on numbered registers.
#pragma once

#include "core/Class.h"
#include "core/Value.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

// R is a register, K a constant, S a site.
struct ScriptOp {
    enum Code : std::uint16_t {
        Move,       // R[a] = R[b]
        Constant,   // R[a] = K[b]
        Integer,    // R[a] = number()
        Null,       // R[a] = null
        GetGlobal,  // R[a] = global b
        SetGlobal,  // global b = R[a]
        Declare,    // global b = R[a], anew; c: it is final
        NewCell,    // R[a] moves into a cell, which R[a] then holds
        GetCell,    // R[a] = what the cell R[b] holds
        SetCell,    // the cell R[a] holds R[b]
        GetCapture, // the same for the cells that the function has captured
        SetCapture,
        GetField, // R[a] = R[b].S[c]
        SetField, // R[a].S[c] = R[b]
        GetIndex, // R[a] = R[b][R[c]]
        SetIndex, // R[a][R[b]] = R[c]
        // R[a] = R[b] … R[c]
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
        // R[a] = R[b] … K[c]
        AddConstant,
        SubtractConstant,
        MultiplyConstant,
        DivideConstant,
        ModuloConstant,
        // R[a] = … R[b]
        Negate,
        Not,
        Complement,
        Join, // R[a] = the texts of c registers from R[b] on
        // When R[b] … R[c] is a, the jump in the next place is taken.
        Equal,
        Less,
        LessEqual,
        // The same with K[c].
        EqualConstant,
        LessConstant,
        LessEqualConstant,
        GreaterConstant,
        GreaterEqualConstant,
        Jump,
        JumpIf, // R[a]
        JumpUnless,
        JumpIfNull,
        JumpUnlessNull,
        Call,       // R[a] = R[a](b arguments behind it)
        CallMethod, // R[a] = R[a].S[c](b arguments behind it)
        New,        // R[a] = new R[a](b arguments behind it)
        Return,     // R[a]
        ReturnNull,
        Function, // R[a] = function b of this one
        List,     // R[a] = c registers from R[b] on
        Append,   // the same at the end of the list R[a]
        Map,
        Put, // map R[a][R[b]] = R[c]
        Record,
        Range,     // R[a], R[a + 1] as whole numbers
        NextRound, // while R[a] < R[a + 1]: R[a + 2] = R[a]++, and jump
        Walk,      // readies R[a] to be walked with R[a + 1], R[a + 2]; b: by pairs
        NextItem,  // R[a + 3] = next one, and jump
        NextPair,  // R[a + 3], R[a + 4] = next key and value, and jump
        Throw,
        Exception,     // R[a] = R[b], which was thrown, as an Exception
        Is,            // R[a] = R[b] is R[c]
        Cast,          // throws unless R[a] is null or R[b]
        Constructor,   // R[a] = the value K[c] of R[b]'s enumeration, else null
        EnumArguments, // R[a] = arguments of R[b] when it was made by K[c], else null
        IsList,        // when R[a] is no list of length b, the jump in the next place is taken
        Import,        // path K[a], name K[b] or null
        Using,
        Enum // K[a]
    };
    ScriptOp(Code code, int a = 0, int b = 0, int c = 0)
        : code(code), a(std::uint16_t(a)), b(std::uint16_t(b)), c(std::uint16_t(c)) {}
    Code code;
    std::uint16_t a, b, c;

    // A distance to jump or a whole number, in the place of b and c.
    int number() const { return int(b | std::uint32_t(c) << 16); }
    void setNumber(int number) {
        b = std::uint16_t(number);
        c = std::uint16_t(std::uint32_t(number) >> 16);
    }
};

// A place where a member is used by name. It remembers what it found for the class it met last.
struct ScriptSite {
    std::string name;
    std::string path; // with its object, as the script has it: for errors
    const Class* type = nullptr;
    const Class::Member* member = nullptr;
    // The same for instances, when the member can be read.
    const Class* objects = nullptr;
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
    std::vector<int> lines; // of each instruction
    std::vector<Value> constants;
    std::vector<ScriptSite> sites;
    std::vector<ScriptCode*> functions;
    // Where a new function of this code finds its cells: registers or captures of the one around it.
    struct Capture {
        bool isRegister;
        int place;
    };
    std::vector<Capture> captures;
    // Its variables, for whoever asks by name, and between which instructions they are there.
    struct Local {
        std::string name;
        int place;
        int from, to;
    };
    std::vector<Local> locals;
    // The innermost first.
    struct Handler {
        int from, to, target, thrown;
    };
    std::vector<Handler> handlers;
};

struct ScriptProgram {
    std::string file;
    std::vector<std::string> globals; // the names of those it uses, by number
    std::deque<ScriptCode> codes;
    ScriptCode* main = nullptr;
};

// Throws a ScriptError when the text is no script.
std::shared_ptr<ScriptProgram> compileScript(std::string_view text, const std::string& file);
