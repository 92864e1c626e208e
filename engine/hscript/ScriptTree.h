// The syntax tree of a script, which the parser builds and the compiler reads.
#pragma once

#include "core/Value.h"

#include <deque>
#include <string_view>
#include <unordered_map>
#include <vector>

struct ScriptLambda;

// A local variable. Variables at the top level of a script are globals, which are found by name.
struct ScriptVariable {
    std::string_view name;
    ScriptLambda* owner = nullptr;
    bool isFinal = false;
    bool isMap = false;       // its type is Map
    bool isException = false; // a `catch` variable that gets any thrown value as an Exception
    bool isCaptured = false;  // used by an inner function, so that its value is in a ScriptCell
    int place = -1;           // its register, given by the compiler
};

struct ScriptNode {
    enum Kind : std::uint8_t {
        // Expressions. `text` or `value` is the name or value, `parts` are the operands.
        Constant,
        Template,
        Pattern, // a regular expression: ~/text/value
        Local,
        Global,
        Field,
        SafeField, // ?.
        Chain,     // contains a chain with ?., and is null if one of its ?. finds null
        Index,
        Call,
        New, // parts: the class, then the arguments
        List,
        Map,    // parts: Arrow nodes
        Record, // parts: Entry nodes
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
        Assign, // `operation` is None for a simple =
        Increment,
        // Control flow. These nodes are expressions, too. Parts that the script leaves out are null.
        Block,
        If,
        While,
        DoWhile,
        For, // parts: iterable, body; variables: one for the value, or two for key and value
        Break,
        Continue,
        Return,
        Throw,
        Try, // parts: body, then for each catch its type or null and its body
        Switch,
        Case, // parts: pattern, guard or null, body
        // Patterns of a `case`, in addition to expressions.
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
        Import, // text: path; value: the name after `as`
        Using,
        Enum // parts: Entry nodes, whose value is the number of their parameters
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
    bool assigns = false;  // assigns to a local variable somewhere inside
    bool isPrefix = false; // ++a, not a++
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
    std::vector<ScriptNode*> defaults; // null for a parameter without a default value
    ScriptNode* body = nullptr;
    bool returnsBody = false; // returns the value of its body, as arrow functions do
    std::vector<ScriptVariable*> captures;
    std::unordered_map<const ScriptVariable*, int> captureIndex;
};

// Owns all nodes, variables and functions in flat lists, so that deleting a deep tree needs no recursion.
struct ScriptTree {
    ScriptTree() = default;
    ScriptTree(ScriptTree&&) = default;
    std::deque<ScriptNode> nodes;
    std::deque<ScriptVariable> variables;
    std::deque<ScriptLambda> lambdas;
    std::deque<std::string> names; // names built by the parser, such as `a.b.C`: nodes only refer to them
    ScriptLambda* main = nullptr;
};
