// Compiles one function of a script. Patterns, loops, assignments and operators have files of their own.
#pragma once

#include "hscript/ScriptWriter.h"

class ScriptCompiler final : ScriptWriter {
public:
    ScriptCompiler(ScriptProgram& program, Globals& globals, const ScriptLambda& lambda)
        : ScriptWriter(program, globals), lambda_(lambda) {}
    ScriptCode* run();

private:
    // Each of these compiles a node and puts its value into the register `target`. A `target` of -1 means
    // that the value isn't needed.
    void into(const Node* node, int target);
    void block(const Node* node, int target);
    void ifElse(const Node* node, int target);
    void tryCatch(const Node* node, int target);
    void chain(const Node* node, int target); // a?.b.c
    void switchCase(const Node* node, int target);
    void assign(const Node* node, int target);
    void increment(const Node* node, int target);

    // Compiles a node whose value isn't needed.
    void effect(const Node* node);
    void returnStatement(const Node* result);
    void declaration(const Node* node);

    // Compiles a node and puts its value into the register `target`. If writesEarly() is true for the node,
    // `target` must not be the register of a variable that the node reads: the code may overwrite it first.
    void value(const Node* node, int target);
    void call(const Node* node, int target);
    void invoke(const Node* node, int target, Op::Code code);
    void function(const ScriptLambda& lambda, int target);
    void list(const Node* node, int target);
    void put(int map, const Node* arrow);
    Value classNamed(std::string_view name) const;

    // Returns any register that holds the node's value, such as that of a variable. `later` is code that runs
    // before the value is used. If it assigns to variables, the value is copied to a new register.
    int operand(const Node* node, const Node* later = nullptr);
    // Returns a new register that holds the node's value.
    int copied(const Node* node);
    bool isRegister(const Node* node) const;
    int captureIndex(const ScriptVariable* variable) const { return lambda_.captureIndex.at(variable); }
    void writeLocal(const ScriptVariable* variable, int from);

    // Operators.
    void binary(const Node* node, int target);
    void calculate(Node::Operation operation, int target, int left, const Node* right);
    void join(const Node* node, int target);
    void booleanValue(const Node* node, int target);
    // Compiles a condition. If its result is `wanted`, the code takes one of the jumps that are added to
    // `jumps`.
    void jumpWhen(const Node* node, bool wanted, Jumps& jumps);
    // Compiles a comparison. The caller then adds the jump to take if the result is `wanted`.
    void compare(const Node* node, bool wanted);

    // Loops.
    struct Loop {
        Jumps breaks, continues;
    };
    // `collection` is the register of the list or map that collects the value of each round, or -1.
    void loop(const Node* node, int collection);
    void walk(const Node* node, Loop& loop, int collection);
    void repeatWhile(const Node* condition, int start);
    void round(const Node* body, int collection);
    void collect(const Node* node, int collection);
    void comprehension(const Node* node, int target);

    // Assignments.
    void assignLocal(const Node* node, int target);
    // A global, member or element that is read and written. Its object and index are only evaluated once.
    struct LValue {
        const Node* node;
        int object = 0;
        int index = 0; // a register, or the number of a site or global
    };
    LValue prepareLValue(const Node* node, const Node* later);
    void read(const LValue& lvalue, int target);
    void write(const LValue& lvalue, int from);
    void reread(const LValue& lvalue, int from, int target);
    void moveResult(int result, int target);

    // Patterns.
    // Compiles a test whether the register `subject` matches the pattern. If it doesn't match, the code takes
    // one of the jumps that are added to `otherwise`.
    void match(const Node* pattern, int subject, Jumps& otherwise);
    void elements(const Node* pattern, std::size_t first, int list, Jumps& otherwise);

    const ScriptLambda& lambda_;
    std::vector<Loop*> loops_;
    // For each unfinished chain such as `a?.b.c`: the jumps to its end that are taken when the value before a
    // `?.` is null.
    std::vector<Jumps*> chains_;
};
