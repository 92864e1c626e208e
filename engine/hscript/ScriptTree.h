// A script as a tree: what the parser makes and the compiler reads.
#pragma once

#include "core/Value.h"

#include <deque>
#include <string_view>
#include <unordered_map>
#include <vector>

struct ScriptLambda;

// A local variable; those of the top level are globals and reached by name.
struct ScriptVariable {
    std::string_view name;
    ScriptLambda* owner = nullptr;
    bool isFinal = false;
    bool isMap = false;       // declared as one
    bool isException = false; // caught: what was thrown comes as an Exception
    bool isCaptured = false;  // by a function inside: it then lives in a cell of its own
    int place = -1;           // its register, given by the compiler
};

struct ScriptNode {
    enum Kind : std::uint8_t {
        // Values. `text` or `value` says which, `parts` are the operands.
        Constant,
        Template,
        Pattern, // ~/text/value
        Local,
        Global,
        Field,
        SafeField, // ?.
        Chain,     // around a chain with ?. in it: where its null comes out
        Index,
        Call,
        New, // parts: the class, then the arguments
        List,
        Map,    // Arrow parts
        Record, // Entry parts
        Entry,
        Function,
        Unary,
        Binary,
        And,
        Or,
        Coalesce,
        Arrow, // k => v
        Range,
        Is,
        Cast,
        Assign, // `operation` is empty for a plain one
        Increment,
        // Control, each of them a value too. A missing part is null.
        Block,
        If,
        While,
        DoWhile,
        For, // parts: iterable, body; variables: [key], value
        Break,
        Continue,
        Return,
        Throw,
        Try, // parts: body, then for each catch its type or null and its body
        Switch,
        Case, // parts: pattern or null, guard or null, body
        // What a case may look like, beside plain values.
        AnyPattern,
        BindPattern,
        ListPattern,
        RecordPattern,
        EnumPattern,
        EitherPattern,
        // Declarations.
        Var,
        GlobalVar,
        LocalFunction,
        GlobalFunction,
        Import, // text: path, value: the other name
        Using,
        Enum // Entry parts with the number of their parameters
    };
    enum Operation : std::uint8_t {
        None,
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
        Equal,
        NotEqual,
        Less,
        LessEqual,
        Greater,
        GreaterEqual,
        Negate,
        Not,
        Complement,
        Default // ??=
    };

    Kind kind;
    Operation operation = None;
    bool assigns = false;  // changes a local variable somewhere inside
    bool isPrefix = false; // ++a
    std::uint16_t depth = 1;
    int line = 0;
    std::string_view text;
    Value value;
    std::vector<ScriptNode*> parts;
    std::vector<ScriptVariable*> variables;
    ScriptLambda* lambda = nullptr;
};

struct ScriptLambda {
    std::string_view name;
    ScriptLambda* outer = nullptr;
    std::vector<ScriptVariable*> parameters;
    std::vector<ScriptNode*> defaults; // null where there is none
    ScriptNode* body = nullptr;
    bool givesBody = false; // an arrow function answers its body's value
    std::vector<ScriptVariable*> captures;
    std::unordered_map<const ScriptVariable*, int> captureIndex;
};

// Owns all of it. Nodes have no owner of their own, so that freeing a tree never recurses.
struct ScriptTree {
    ScriptTree() = default;
    ScriptTree(ScriptTree&&) = default;
    std::deque<ScriptNode> nodes;
    std::deque<ScriptVariable> variables;
    std::deque<ScriptLambda> lambdas;
    std::deque<std::string> names; // that stand nowhere in the text
    ScriptLambda* main = nullptr;
};
