/*
 * Turns the text of a script into a tree of nodes by recursive descent and links names to local
 * variables in the same pass. The constructor splits the text into tokens, then `run` reads
 * statements up to the end token. Statements go down through `expression`, `binary`, `unary`,
 * `postfix` and `primary`, which call back up for nested code. These methods share the read
 * position, the function being read, the variables in scope and the flag `isClosed_`, so the order
 * of reading and declaring decides what a name means. The tree owns the nodes, variables and
 * functions, which refer to each other by plain pointers. The first error ends the parse with a
 * ScriptError.
 */
#include "hscript/ScriptParser.h"

#include "core/Class.h"
#include "core/Unicode.h"
#include "hscript/ScriptError.h"
#include "hscript/ScriptLexer.h"

#include <algorithm>
#include <limits>
#include <unordered_set>

namespace {
using Node = ScriptNode;
using Variable = ScriptVariable;

// Limits how deeply code may be nested, because the parser and the compiler are recursive and would overflow
// the stack.
constexpr int deepestNesting = 2000; // nested calls of parser functions
// Needed beside the limit on calls, because `1 + 1 + 1 + …` is read in a loop without deeper
// calls, yet each operator adds a level to the tree.
constexpr int deepestTree = 1000;    // levels of nodes

// A higher precedence binds tighter. Levels start at 1, so `binary(0)` accepts every row.
// `operation` stays None where the kind alone tells what to do, as for `&&`.
struct BinaryOperator {
    std::string_view symbol;
    int precedence;
    Node::Kind kind;
    Node::Operation operation = Node::None;
};
// The bit operators bind tighter than the comparisons, so `a & b == c` means `(a & b) == c`,
// unlike in C. `%` stands alone at the top, so `a * b % c` means `a * (b % c)`.
constexpr BinaryOperator binaryOperators[] = {
    {"%", 10, Node::Binary, Node::Modulo},
    {"*", 9, Node::Binary, Node::Multiply},
    {"/", 9, Node::Binary, Node::Divide},
    {"+", 8, Node::Binary, Node::Add},
    {"-", 8, Node::Binary, Node::Subtract},
    {"<<", 7, Node::Binary, Node::ShiftLeft},
    {">>", 7, Node::Binary, Node::ShiftRight},
    {">>>", 7, Node::Binary, Node::ShiftRightUnsigned},
    {"&", 6, Node::Binary, Node::BitAnd},
    {"|", 6, Node::Binary, Node::BitOr},
    {"^", 6, Node::Binary, Node::BitXor},
    {"==", 5, Node::Binary, Node::Equal},
    {"!=", 5, Node::Binary, Node::NotEqual},
    {"<", 5, Node::Binary, Node::Less},
    {"<=", 5, Node::Binary, Node::LessEqual},
    {">", 5, Node::Binary, Node::Greater},
    {">=", 5, Node::Binary, Node::GreaterEqual},
    {"is", 5, Node::Is},
    {"...", 4, Node::Range},
    {"&&", 3, Node::And},
    {"||", 2, Node::Or},
    {"\?\?", 1, Node::Coalesce},
};
constexpr std::pair<std::string_view, Node::Operation> assignments[] = {
    {"=", Node::None},        {"+=", Node::Add},         {"-=", Node::Subtract},
    {"*=", Node::Multiply},   {"/=", Node::Divide},      {"%=", Node::Modulo},
    {"<<=", Node::ShiftLeft}, {">>=", Node::ShiftRight}, {">>>=", Node::ShiftRightUnsigned},
    {"&=", Node::BitAnd},     {"|=", Node::BitOr},       {"^=", Node::BitXor},
    {"\?\?=", Node::Default},
};

// Words that `seesName` refuses. `is`, `as` and `dynamic` are not listed, so they still work as
// names of variables.
constexpr std::string_view keywords[] = {
    "if",     "else",     "while",     "do",       "for",    "break",  "continue", "return",
    "switch", "case",     "default",   "throw",    "try",    "catch",  "function", "var",
    "final",  "new",      "cast",      "untyped",  "import", "using",  "package",  "typedef",
    "enum",   "class",    "interface", "abstract", "in",     "public", "private",  "static",
    "inline", "override", "extern",    "macro",    "true",   "false",  "null"};
// Read and ignored before a declaration.
constexpr std::string_view modifiers[] = {"public",   "private", "static",  "inline",
                                          "override", "extern",  "dynamic", "macro"};

template<std::size_t size> bool isAmong(std::string_view word, const std::string_view (&list)[size]) {
    return std::ranges::find(list, word) != std::end(list);
}
// Leading underscores are skipped: `_Some` is capital, `_some` and a bare `_` are not. `pattern`
// relies on this to tell a name to look up from a name to bind.
bool isCapital(std::string_view name) {
    const std::size_t first = name.find_first_not_of('_');
    return first != name.npos && name[first] >= 'A' && name[first] <= 'Z';
}

class Parser {
public:
    // Only a reference to `file` is kept, so the string must outlive the parser.
    Parser(std::string_view text, const std::string& file) : tokens_(scriptTokens(text)), file_(file) {}

    // Reads the script as the body of a main function. No Scope is opened for it, so `blocks_` is
    // 0 for its direct statements and their declarations become globals.
    ScriptTree run() {
        ScriptLambda& main = tree_.lambdas.emplace_back();
        tree_.main = lambda_ = &main;
        main.returnsBody = true;
        main.body = node(Node::Block);
        while (token().kind != ScriptToken::End) statement(*main.body);
        // Declare the functions first, so that statements above them can call them.
        main.body->parts.insert(main.body->parts.begin(), functions_.begin(), functions_.end());
        // The block was made empty and filled afterwards, so its depth and `assigns` can only be
        // derived now, with the functions included.
        finish(main.body);
        // Nodes, variables and functions already point into the tree, so its containers must keep
        // their elements in place when they grow and when the tree is moved.
        return std::move(tree_);
    }

private:
    // Tokens.
    const ScriptToken& token() const { return tokens_[at_]; }
    // Stays on the last token at the end of the list, so looking ahead never reads past it.
    const ScriptToken& following() const { return tokens_[std::min(at_ + 1, tokens_.size() - 1)]; }
    // A line of 0 means the line of the current token. Callers pass a line when the mistake lies
    // in something that was already read.
    [[noreturn]] void fail(const std::string& message, int line = 0) const {
        throw ScriptError(thrownValue(Error(message)), file_, line ? line : token().line);
    }
    // A token that the lexer couldn't read carries its own message, which goes before the
    // expectation. A found token that spans several lines is cut at its first line break.
    [[noreturn]] void failExpecting(std::string_view what, int line = 0) const {
        if (token().kind == ScriptToken::Broken) fail(token().value.asText());
        const bool isEnd = token().kind == ScriptToken::End;
        fail("Expected " + std::string(what) + " but found " +
                 (isEnd ? "the end of the script"
                        : std::string(token().text.substr(0, token().text.find('\n')))),
             line);
    }
    bool sees(std::string_view symbol) const { return token().is(symbol); }
    bool take(std::string_view symbol) {
        if (!sees(symbol)) return false;
        ++at_;
        return true;
    }
    void expect(std::string_view symbol) {
        if (!take(symbol)) failExpecting(symbol);
    }
    // Keywords arrive as Name tokens too. Places that allow them, such as a field after a dot,
    // test the kind of the token instead.
    bool seesName() const { return token().kind == ScriptToken::Name && !isAmong(token().text, keywords); }
    std::string_view name() {
        if (!seesName()) failExpecting("a name");
        return tokens_[at_++].text;
    }
    // Reads `a.b.C` or `a.b.*`. After a dot, the name may be a keyword.
    std::string_view path() {
        // The joined name is stored in the tree, because the returned view is used after this call
        // has ended.
        std::string& path = tree_.names.emplace_back(name());
        while (sees(".") && (following().kind == ScriptToken::Name || following().is("*"))) {
            path += '.';
            path += following().text;
            at_ += 2;
        }
        return path;
    }

    // Nodes.
    Node* node(Node::Kind kind, std::initializer_list<Node*> parts = {}) {
        Node& made = tree_.nodes.emplace_back(Node{});
        made.kind = kind;
        // This is the line of the token that comes next, which may be well after the parts.
        // Callers that need the line of an operator or a keyword set it afterwards.
        made.line = token().line;
        made.parts = parts;
        // A node with parts given here is complete. For one that gets its parts later, the caller
        // has to call `finish` itself.
        if (parts.size()) finish(&made);
        return &made;
    }
    // Derives `assigns` and `depth` from the node's parts. Called when the parts are complete.
    Node* finish(Node* made) {
        // A null part stands for something left out, such as a missing `else`. The depth is only
        // ever raised, so calling this again is harmless and `endFunction` can set a depth
        // beforehand.
        for (const Node* part : made->parts) {
            if (!part) continue;
            made->assigns |= part->assigns;
            made->depth = std::max<int>(made->depth, part->depth + 1);
        }
        if (made->depth > deepestTree) fail("Too deeply nested", made->line);
        return made;
    }
    Node* constant(Value value) {
        Node* made = node(Node::Constant);
        made->value = std::move(value);
        return made;
    }
    // Counts parser calls while it lives. A pair of brackets costs three, for `expression`,
    // `binary` and `unary`, so about 665 pairs can be nested. If the constructor throws, the
    // destructor doesn't run, but then the parse is over anyway.
    struct Nested {
        explicit Nested(Parser& parser) : parser(parser) {
            if (++parser.nesting_ > deepestNesting) parser.fail("Too deeply nested");
        }
        ~Nested() { --parser.nesting_; }
        Parser& parser;
    };

    // Variables.
    struct Scope {
        // Notes how many variables are in scope and removes the later ones at its end, newest
        // first. With an outer and an inner `x`, the list for `x` has two entries inside the block
        // and one after it, so the outer `x` is found again. The variables themselves stay in the
        // tree.
        explicit Scope(Parser& parser) : parser(parser), start(parser.inScope_.size()) { ++parser.blocks_; }
        ~Scope() {
            --parser.blocks_;
            for (; parser.inScope_.size() > start; parser.inScope_.pop_back())
                parser.visible_[parser.inScope_.back()->name].pop_back();
        }
        Parser& parser;
        std::size_t start;
    };
    // The variable is visible to all code read from here on until its Scope ends, so the place of
    // this call among the reads matters.
    Variable* declare(std::string_view name, bool isFinal = false) {
        Variable& variable = tree_.variables.emplace_back(Variable{name, lambda_, isFinal});
        inScope_.push_back(&variable);
        visible_[name].push_back(&variable);
        return &variable;
    }
    // The newest entry is the innermost variable. A list can be empty, because a Scope removes the
    // variables but leaves the name in the map. Null makes the name a global.
    Variable* find(std::string_view name) const {
        const auto found = visible_.find(name);
        return found == visible_.end() || found->second.empty() ? nullptr : found->second.back();
    }
    Node* variable(std::string_view name) {
        Variable* variable = find(name);
        Node* made = node(variable ? Node::Local : Node::Global);
        made->text = name;
        if (!variable) return made;
        made->variables = {variable};
        // Goes from the current function out to the owner. Each function on the way gets its own
        // slot, also those that only contain the user: if `g` contains `f` and `f` uses a variable
        // from outside `g`, both capture it. `emplace` refuses a second entry, so repeated use
        // takes one slot, and the index is always the position in `captures`.
        for (ScriptLambda* lambda = lambda_; lambda != variable->owner; lambda = lambda->outer) {
            variable->isCaptured = true;
            if (lambda->captureIndex.emplace(variable, int(lambda->captures.size())).second)
                lambda->captures.push_back(variable);
        }
        return made;
    }
    // Decides between global and local declarations. Braces and functions open a Scope, so `var x`
    // inside them is local.
    bool isTopLevel() const { return blocks_ == 0 && lambda_ == tree_.main; }

    // Reads a type only to find its end, because scripts don't check types.
    void type() {
        Nested nested(*this);
        take("?");
        if (take("(")) {
            while (!sees(")")) {
                take("?");
                // A name is a label only if a colon follows. In `(x:Int)->Void` the `x` is
                // skipped, in `(Int)->Void` the name is the type itself.
                if (seesName() && following().is(":")) at_ += 2;
                type();
                if (!take(",")) break;
            }
            expect(")");
        } else if (sees("{")) {
            if (token().partner < 0) fail("Expected } but found the end of the script");
            // A structure type is skipped as a whole by jumping behind its closing brace, whose
            // index the lexer stored in `partner`. A negative index means there is none.
            at_ = token().partner + 1;
        } else {
            path();
            typeParameters();
        }
        if (take("->")) type();
    }
    void typeParameters() {
        if (!take("<")) return;
        do {
            if (token().kind == ScriptToken::Constant)
                ++at_;
            else
                type();
            if (take(":")) type();
        } while (take(","));
        // The lexer joins `>>` and `>=` to one symbol, so take only the `>` from its start.
        ScriptToken& end = tokens_[at_];
        // `Map<Int, Array<Int>>` ends with one token `>>`. The inner call shortens it to `>` and
        // stays on it, then the outer call takes the rest and moves on. This is why the tokens are
        // not constant.
        if (end.kind != ScriptToken::Symbol || !end.text.starts_with('>')) failExpecting(">");
        end.text.remove_prefix(1);
        if (end.text.empty()) ++at_;
    }
    // Reads a type after a colon, if there is one. Returns whether the type is Map.
    bool typeHint() {
        if (!take(":")) return false;
        // Must be asked before `type` moves past the name. Only the first word counts, so
        // `Map<String, Int>` is a map and a path such as `a.Map` is not.
        const bool isMap = sees("Map");
        type();
        return isMap;
    }
    // Locals carry the flag themselves, globals are looked up by name. A global is known as a map
    // only after its declaration was read. Fields and other targets give false.
    bool isMap(const Node* target) const {
        if (target->kind == Node::Local) return target->variables[0]->isMap;
        return target->kind == Node::Global && globalMaps_.contains(target->text);
    }
    // Turns an empty list into an empty map. Both are written as `[]`, and only the variable's type tells
    // which is meant.
    static void becomeMap(Node* value) {
        // A list with elements needs no help from the type, because `list` recognizes a map by its
        // `=>`.
        if (value->kind == Node::List && value->parts.empty()) value->kind = Node::Map;
    }
    void metadata() {
        while (take("@")) {
            take(":");
            if (token().kind != ScriptToken::Name) failExpecting("a name");
            ++at_;
            while (take(".")) ++at_;
            // The views point into the same text, so the two tokens touch when one ends where the
            // other starts. `@:a(b)` is skipped whole, `@:a (b)` leaves `(b)` to be read as an
            // expression.
            const std::string_view last = tokens_[at_ - 1].text;
            // After a space, the bracket isn't part of the metadata, but of the code that follows.
            const bool isCall = sees("(") && last.data() + last.size() == token().text.data();
            if (!isCall) continue;
            if (token().partner < 0) failExpecting(")");
            at_ = token().partner + 1;
        }
    }

    // Statements.
    void endStatement() {
        // The semicolon may be missing before a closing brace, at the end of the script and after
        // a brace that was just read. The last test looks back one token, so at least one must
        // have been read.
        if (take(";") || sees("}") || token().kind == ScriptToken::End || tokens_[at_ - 1].is("}")) return;
        failExpecting(";", tokens_[at_ - 1].line); // the line where the semicolon is missing
    }
    void statement(Node& block) {
        Nested nested(*this);
        metadata();
        // A modifier is skipped only if another name follows, so `dynamic = 1` still writes to a
        // variable called `dynamic`.
        while (token().kind == ScriptToken::Name && isAmong(token().text, modifiers) &&
               following().kind == ScriptToken::Name)
            ++at_;
        if (take(";")) return;
        // Has to come before the test for `final` below, which would read `function` as the name
        // of a variable.
        if (sees("final") && following().is("function")) ++at_;
        if (take("var")) return variables(block, false);
        if (take("final")) return variables(block, true);
        // A function without a name is a value. It falls through to the expression at the end of
        // this method.
        if (sees("function") && following().kind == ScriptToken::Name) return namedFunction(block);
        if (take("import")) return import(block);
        if (take("using")) {
            Node* made = node(Node::Using);
            made->text = path();
            block.parts.push_back(made);
            return endStatement();
        }
        if (take("package")) {
            if (seesName()) path();
            return endStatement();
        }
        // Read only to find its end, and adds no node. Several types may be joined by `&`.
        if (take("typedef")) {
            name();
            typeParameters();
            expect("=");
            do type();
            while (take("&"));
            take(";");
            return;
        }
        if (take("enum")) {
            if (sees("abstract")) fail("Enum abstracts are not supported");
            return enumeration(block);
        }
        for (const std::string_view word : {"class", "interface", "abstract"})
            if (sees(word) && following().kind == ScriptToken::Name)
                fail("A script can't declare a " + std::string(word));
        block.parts.push_back(expression(true));
        endStatement();
    }

    void variables(Node& block, bool isFinal) {
        do {
            metadata();
            take("?");
            const int line = token().line;
            const std::string_view variableName = name();
            const bool isMap = typeHint();
            // The value is read before the variable is declared, so in `var x = x` the right `x`
            // is the outer one.
            Node* initial = take("=") ? expression() : nullptr;
            if (isMap && initial) becomeMap(initial);
            Node* made = node(isTopLevel() ? Node::GlobalVar : Node::Var);
            made->line = line;
            made->text = variableName;
            made->parts = {initial};
            // The parser itself rejects writes only to final locals. For a global, the flag is
            // just passed on in the node.
            made->value = isFinal;
            if (made->kind == Node::Var) {
                // A final local without a value remains writable, so that it can get one later:
                // `final x; x = 1;` is accepted, but `final x = 1; x = 2;` fails in `assignment`.
                made->variables = {declare(variableName, isFinal && initial)};
                made->variables[0]->isMap = isMap;
            } else if (isMap) {
                globalMaps_.insert(variableName);
            }
            block.parts.push_back(finish(made));
        } while (take(","));
        endStatement();
    }

    void namedFunction(Node& block) {
        ++at_;
        Node* made = node(isTopLevel() ? Node::GlobalFunction : Node::LocalFunction);
        made->text = tokens_[at_++].text;
        // Declared before the body is read, so that the function can call itself.
        if (made->kind == Node::LocalFunction) made->variables = {declare(made->text)};
        made->parts = {function(made->text)};
        finish(made);
        (made->kind == Node::GlobalFunction ? functions_ : block.parts).push_back(made);
        // The body can be a single expression, as in `function f() return 1;`, whose semicolon is
        // still unread here.
        take(";");
    }

    void import(Node& block) {
        Node* made = node(Node::Import);
        // A `*` at the end stays part of the text. An alias after `as` or `in` goes into `value`.
        made->text = path();
        if (take("as") || take("in")) made->value = name();
        block.parts.push_back(made);
        endStatement();
    }

    // Keeps the name of each entry and the number of its parameters, whose names and types are
    // only read over. `enum E { A; B(x:Int, y:Int); }` gives A with 0 and B with 2.
    void enumeration(Node& block) {
        Node* made = node(Node::Enum);
        made->text = name();
        typeParameters();
        expect("{");
        while (!take("}")) {
            metadata();
            Node* entry = node(Node::Entry);
            entry->text = name();
            typeParameters();
            int parameters = 0;
            if (take("(")) {
                while (!sees(")")) {
                    take("?");
                    name();
                    typeHint();
                    ++parameters;
                    if (!take(",")) break;
                }
                expect(")");
            }
            entry->value = parameters;
            expect(";");
            made->parts.push_back(entry);
        }
        block.parts.push_back(finish(made));
    }

    // Reads the rest of a block after its opening brace.
    Node* block() {
        Scope scope(*this);
        Node* made = node(Node::Block);
        while (!take("}")) {
            // Without this test, a missing brace would be reported as a missing expression.
            if (token().kind == ScriptToken::End) failExpecting("}");
            statement(*made);
        }
        return finish(made);
    }

    // Reads the rest of a function after its name.
    Node* function(std::string_view functionName) {
        // Makes the new function current before the parameters are declared, so that they belong
        // to it and not to the surrounding function.
        Node* made = beginFunction(functionName);
        Scope scope(*this);
        typeParameters();
        expect("(");
        parameters();
        typeHint();
        // A declaration that ends here, such as `extern function f();`, gets no body, which
        // `endFunction` allows for.
        if (!sees(";")) lambda_->body = expression(true);
        return endFunction(made);
    }
    // Until the matching `endFunction`, new variables belong to this function, and locals from
    // outside are captured when they are used.
    Node* beginFunction(std::string_view functionName) {
        Node* made = node(Node::Function);
        made->lambda = &tree_.lambdas.emplace_back();
        made->lambda->name = functionName;
        made->lambda->outer = lambda_;
        lambda_ = made->lambda;
        return made;
    }
    // The body hangs on the lambda and not in `parts`, so `finish` wouldn't see it. Its depth is
    // passed on by hand to let nested functions reach the limit. `assigns` is not passed on, so
    // writes in the body don't mark the surrounding code.
    Node* endFunction(Node* made) {
        if (const Node* body = made->lambda->body) made->depth = body->depth + 1;
        lambda_ = made->lambda->outer;
        return finish(made);
    }
    // Reads parameters up to and including the closing bracket.
    void parameters() {
        while (!sees(")")) {
            metadata();
            if (sees("...")) fail("Rest parameters (...) are not supported");
            take("?");
            const std::string_view parameter = name();
            const bool isMap = typeHint();
            // Read before its parameter is declared, so a default can use earlier parameters but
            // not its own: `(a, b = a)`. Each parameter adds one entry to `defaults`, null if it
            // has none, so both lists have the same indices.
            lambda_->defaults.push_back(take("=") ? expression() : nullptr);
            lambda_->parameters.push_back(declare(parameter));
            lambda_->parameters.back()->isMap = isMap;
            if (!take(",")) break;
        }
        expect(")");
    }
    Node* arrowFunction() {
        Node* made = beginFunction("");
        Scope scope(*this);
        if (take("(")) {
            parameters();
        } else {
            lambda_->parameters.push_back(declare(name()));
            lambda_->defaults.push_back(nullptr);
        }
        expect("->");
        made->lambda->returnsBody = true;
        made->lambda->body = expression(true);
        return endFunction(made);
    }

    // Expressions. With `asStatement`, `{}` is an empty block, not an empty record.
    Node* expression(bool asStatement = false) {
        Nested nested(*this);
        Node* left = binary(0, asStatement);
        // An expression that ended with a block is complete. What follows starts something new,
        // even if it looks like an operator.
        if (isClosed_) return left;
        if (take("?")) {
            Node* yes = expression();
            expect(":");
            Node* no = expression();
            // The last branch may have ended with a block. The flag must not reach the outer
            // levels, which would then stop too early.
            isClosed_ = false;
            return node(Node::If, {left, yes, no});
        }
        // Read after the binary operators, so the left side of `a + 1 => b` is `a + 1`. The Arrow
        // node gets its meaning in `list`.
        if (take("=>")) {
            Node* right = expression();
            isClosed_ = false;
            return node(Node::Arrow, {left, right});
        }
        const auto found = std::ranges::find_if(assignments, [&](auto& entry) { return sees(entry.first); });
        if (token().kind != ScriptToken::Symbol || found == std::end(assignments)) return left;
        const int line = token().line;
        ++at_;
        // Reading a whole expression groups to the right: `a = b = c` means `a = (b = c)`.
        Node* right = expression();
        isClosed_ = false;
        if (isMap(left)) becomeMap(right);
        return assignment(left, line, [&](Node* target) {
            Node* made = node(Node::Assign, {target, right});
            made->operation = found->second;
            return made;
        });
    }

    template<class Make> Node* assignment(Node* target, int line, Make make) {
        // `a?.b = c` writes nothing when a is null.
        if (target->kind == Node::Chain) {
            // The chain stays outside and the write moves into it: the Chain of `a?.b` becomes a
            // Chain around the Assign, so leaving the chain early skips the write as well. The
            // content is now deeper, so the chain has to be finished again.
            Node* chain = target;
            chain->parts[0] = assignment(chain->parts[0], line, make);
            return finish(chain);
        }
        if (target->kind == Node::Local && target->variables[0]->isFinal)
            fail("Cannot write to final " + std::string(target->text), line);
        if (target->kind != Node::Local && target->kind != Node::Global && target->kind != Node::Field &&
            target->kind != Node::SafeField && target->kind != Node::Index)
            fail("Invalid assignment", line);
        Node* made = make(target);
        made->line = line;
        // Only writes to locals start this flag. `finish` then carries it up to the enclosing
        // nodes.
        made->assigns |= target->kind == Node::Local;
        return made;
    }

    // Reads an operand and then the operators that bind tighter than `precedence`. In `a - b * c -
    // d`, the first `-` has level 8 and its right side is read with `binary(8)`. That call takes
    // `* c`, since 9 is above 8, but leaves the second `-`, since 8 is not. The loop goes on and
    // gives `(a - b * c) - d`.
    Node* binary(int precedence, bool asStatement = false) {
        Nested nested(*this);
        Node* left = unary(asStatement);
        while (!isClosed_) {
            const auto found = std::ranges::find_if(
                binaryOperators, [&](const BinaryOperator& entry) { return sees(entry.symbol); });
            if (found == std::end(binaryOperators) || found->precedence <= precedence) break;
            const int line = token().line;
            ++at_;
            if (found->kind == Node::Is) {
                // The right side is the name of a type and not an expression, so it is read as a
                // path.
                left = node(Node::Is, {left, named(path())});
                continue;
            }
            const bool isRightAssociative = found->kind == Node::Coalesce;
            Node* right = binary(isRightAssociative ? found->precedence - 1 : found->precedence);
            isClosed_ = false;
            left = node(found->kind, {left, right});
            left->operation = found->operation;
            left->line = line;
        }
        return left;
    }

    // Converts a dotted name to an expression.
    Node* named(std::string_view path) {
        // Splitting at the last dot nests the fields from the left: `a.b.C` is field C of field b
        // of `a`. The first name goes through `variable`, so a local of that name is found and
        // captured.
        const std::size_t dot = path.rfind('.');
        if (dot == path.npos) return variable(path);
        // This recursion isn't counted by Nested, so it has its own limit. 50 dots pass, 51 fail.
        if (std::ranges::count(path, '.') > 50) fail("Too deeply nested");
        Node* made = node(Node::Field, {named(path.substr(0, dot))});
        made->text = path.substr(dot + 1);
        return made;
    }

    Node* unary(bool asStatement) {
        Nested nested(*this);
        // An operand starts open. A flag left over from an earlier block would stop `postfix` and
        // `binary` at once.
        isClosed_ = false;
        const int line = token().line;
        constexpr std::pair<std::string_view, Node::Operation> prefixes[] = {
            {"!", Node::Not}, {"-", Node::Negate}, {"~", Node::Complement}};
        if (token().kind == ScriptToken::Symbol) {
            for (const auto& [symbol, operation] : prefixes) {
                if (!take(symbol)) continue;
                Node* operand = unary(false);
                isClosed_ = false;
                if (operation == Node::Negate && operand->kind == Node::Constant &&
                    operand->value.isNumber()) {
                    // Negates in unsigned arithmetic, because the smallest int has no positive
                    // counterpart and negating it as signed would overflow. For 5, `0u - 5` is
                    // 4294967291, which is -5 as an int. The smallest int stays as it is.
                    operand->value = operand->value.isInt()
                                         ? Value(int(0u - unsigned(operand->value.asInt())))
                                         : Value(-operand->value.asFloat());
                    return operand;
                }
                Node* made = node(Node::Unary, {operand});
                made->operation = operation;
                made->line = line;
                return made;
            }
            if (sees("++") || sees("--")) {
                const Node::Operation operation = sees("++") ? Node::Add : Node::Subtract;
                ++at_;
                Node* target = unary(false);
                return increment(target, operation, true, line);
            }
            if (sees("@")) {
                metadata();
                return unary(asStatement);
            }
        }
        return postfix(primary(asStatement));
    }
    // Goes through `assignment`, so `++` and `--` accept the same targets as `=` and respect final
    // locals and `?.` in the same way.
    Node* increment(Node* target, Node::Operation operation, bool isPrefix, int line) {
        return assignment(target, line, [&](Node* place) {
            Node* made = node(Node::Increment, {place});
            made->operation = operation;
            made->isPrefix = isPrefix;
            return made;
        });
    }

    // Wraps `left` once for each field, index or call that follows. One `?.` is enough to put the
    // whole result in a single Chain, so in `a?.b.c()` the later field and call are inside it too.
    Node* postfix(Node* left) {
        bool isSafe = false;
        while (!isClosed_) {
            const int line = token().line;
            if (sees(".") || sees("?.")) {
                const Node::Kind kind = sees(".") ? Node::Field : Node::SafeField;
                isSafe |= kind == Node::SafeField;
                ++at_;
                if (token().kind != ScriptToken::Name) failExpecting("a name");
                // `"A".code` becomes the number 65 while parsing. For a text of any other length,
                // `code` is an ordinary field. `take` must be tested last, because it moves on.
                if (isCharacter(left) && take("code")) {
                    left = constant(int(firstCodePoint(left->value.asText()).code));
                    continue;
                }
                left = node(kind, {left});
                left->text = tokens_[at_++].text;
            } else if (take("[")) {
                Node* index = expression();
                expect("]");
                left = node(Node::Index, {left, index});
            } else if (take("(")) {
                Node* call = node(Node::Call);
                call->parts = {left};
                arguments(call->parts, ")");
                // Only an undeclared `_` is replaced. If a local has that name, it was read as a
                // Local node and is passed as a normal argument. The node is overwritten in place,
                // so the pointers in `parts` remain valid.
                if (left->text == "bind")
                    // `_` marks an argument that a later call gives. `bind` expects the class Function in its
                    // place.
                    for (Node* given : call->parts)
                        if (given->kind == Node::Global && given->text == "_")
                            *given = *constant(Value(&Class::ofKind(ValueKind::Function)));
                left = finish(call);
            } else if (sees("++") || sees("--")) {
                const Node::Operation operation = sees("++") ? Node::Add : Node::Subtract;
                ++at_;
                // The chain has to be made before the write, because `assignment` looks for a
                // Chain to put the write inside.
                if (isSafe) left = node(Node::Chain, {left});
                return increment(left, operation, false, line);
            } else {
                break;
            }
            // Sets the line of the dot or bracket, because `node` took that of a token further on.
            left->line = line;
            isClosed_ = false;
        }
        return isSafe ? node(Node::Chain, {left}) : left;
    }
    static bool isCharacter(const Node* node) {
        return node->kind == Node::Constant && node->value.isText() &&
               codePointCount(node->value.asText()) == 1;
    }
    // Reads expressions up to and including the closing bracket.
    void arguments(std::vector<Node*>& list, std::string_view end) {
        // The end is tested before each element, so an empty list and a comma after the last
        // element are both accepted.
        while (!sees(end)) {
            if (sees("...")) fail("Spread arguments (...) are not supported");
            list.push_back(expression());
            if (!take(",")) break;
        }
        expect(end);
        isClosed_ = false;
    }

    // Marks a result after which no operator may follow. After `if (a) { b(); }`, a line with `-c`
    // is a new statement and not a subtraction.
    Node* closed(Node* made) {
        isClosed_ = true;
        return made;
    }

    Node* primary(bool asStatement) {
        // The number of tokens never changes while parsing, so this reference stays valid when
        // `at_` moves on.
        const ScriptToken& first = token();
        switch (first.kind) {
        case ScriptToken::Constant: ++at_; return constant(first.value);
        case ScriptToken::TemplateBegin: return templateText();
        case ScriptToken::Pattern: {
            Node* made = node(Node::Pattern);
            made->text = first.text;
            made->value = first.value;
            ++at_;
            return made;
        }
        case ScriptToken::Symbol:
            if (first.text == "(") return bracket();
            if (first.text == "[") return list();
            if (first.text == "{") {
                if (isRecord(asStatement)) return record();
                ++at_;
                return closed(block());
            }
            break;
        case ScriptToken::Name:
            // Tested before the plain name, because `x` is a new parameter here and must not be
            // looked up as a variable.
            if (following().is("->") && seesName()) return closed(arrowFunction());
            if (!isAmong(first.text, keywords)) {
                ++at_;
                return variable(first.text);
            }
            return keyword();
        default: break;
        }
        failExpecting("an expression");
    }

    Node* keyword() {
        const std::string_view word = token().text;
        const int line = token().line;
        ++at_;
        if (word == "true" || word == "false") return constant(word == "true");
        if (word == "null") return constant({});
        if (word == "new") return creation();
        if (word == "cast") return typeCast();
        // The word has no effect on the tree. Only the expression after it is kept.
        if (word == "untyped") return unary(false);
        Node* made = control(word);
        if (!made) {
            // Steps back to the keyword, so that the error names it and not the token after it.
            --at_;
            failExpecting("an expression");
        }
        made->line = line;
        return closed(made);
    }

    // Reads what follows a keyword that is already taken. Returns null for words that can't start
    // an expression, such as `else`, and leaves the error to `keyword`.
    Node* control(std::string_view word) {
        if (word == "function") return function(seesName() ? name() : "");
        if (word == "if") return ifElse();
        if (word == "while") {
            expect("(");
            Node* condition = expression();
            expect(")");
            return node(Node::While, {condition, expression(true)});
        }
        if (word == "do") {
            Node* body = expression(true);
            // In `do a(); while (b)`, the semicolon belongs to the body and comes before `while`.
            take(";");
            if (!take("while")) failExpecting("while");
            expect("(");
            Node* condition = expression();
            expect(")");
            return node(Node::DoWhile, {body, condition});
        }
        if (word == "for") return loop();
        if (word == "switch") return switchCase();
        if (word == "try") return tryCatch();
        if (word == "break") return node(Node::Break);
        if (word == "continue") return node(Node::Continue);
        if (word == "throw") return node(Node::Throw, {expression()});
        if (word == "return") {
            // A bare `return` gets a null part, which tells it from `return null`, whose part is a
            // Constant.
            const bool isBare = sees(";") || sees("}") || sees(")") || token().kind == ScriptToken::End;
            Node* made = node(Node::Return);
            made->parts = {isBare ? nullptr : expression()};
            return finish(made);
        }
        return nullptr;
    }

    Node* ifElse() {
        expect("(");
        Node* condition = expression();
        expect(")");
        Node* yes = expression(true);
        Node* no = nullptr;
        // In `if (a) b(); else c();`, the semicolon doesn't end the statement. Without a following
        // `else` it is left for `endStatement`.
        if (sees(";") && following().is("else")) ++at_;
        if (take("else")) no = expression(true);
        return node(Node::If, {condition, yes, no});
    }

    Node* loop() {
        expect("(");
        Scope scope(*this);
        std::vector<std::string_view> names = {name()};
        if (take("=>")) names.push_back(name());
        if (!take("in")) failExpecting("in");
        Node* made = node(Node::For);
        Node* iterable = expression();
        expect(")");
        // Declared only after the iterable was read, so in `for (x in x)` the second `x` is the
        // outer one. The Scope above keeps the variables until the body has ended.
        for (const std::string_view variableName : names) made->variables.push_back(declare(variableName));
        made->parts = {iterable, expression(true)};
        return finish(made);
    }

    // The parts are the body of `try`, then two for each `catch`: its type and its body. One
    // `catch` makes three parts and adds one variable. The type is null if the `catch` names none
    // or one that needs no test.
    Node* tryCatch() {
        Node* made = node(Node::Try);
        made->parts = {expression(true)};
        if (sees(";") && following().is("catch")) ++at_;
        while (take("catch")) {
            expect("(");
            Scope scope(*this);
            made->variables.push_back(declare(name()));
            Node* caught = nullptr;
            // True without a type and for Exception, false for other types. `Dynamic` and `Any`
            // also leave the type null, but the variable isn't marked as an exception.
            bool isException = true;
            if (take(":")) {
                const std::string_view typeName = path();
                typeParameters();
                isException = typeName == "haxe.Exception" || typeName == "Exception";
                if (!isException && typeName != "Dynamic" && typeName != "Any") caught = named(typeName);
            }
            made->variables.back()->isException = isException;
            expect(")");
            made->parts.push_back(caught);
            made->parts.push_back(expression(true));
            if (sees(";") && following().is("catch")) ++at_;
        }
        if (made->parts.size() == 1) failExpecting("catch");
        return finish(made);
    }

    Node* switchCase() {
        Node* made = node(Node::Switch, {expression()});
        expect("{");
        while (!take("}")) {
            // Each case has its own scope, so names bound by its pattern are visible in its guard
            // and body but not in the next case. `firstBound` marks where these names start in
            // `inScope_`.
            Scope scope(*this);
            const std::size_t firstBound = inScope_.size();
            Node* entry = node(Node::Case);
            Node* guard = nullptr;
            Node* matched = nullptr;
            if (take("default")) {
                matched = node(Node::AnyPattern);
            } else {
                if (!take("case")) failExpecting("case");
                matched = patterns(firstBound);
                if (take("if")) {
                    expect("(");
                    guard = expression();
                    expect(")");
                }
            }
            expect(":");
            Node* body = node(Node::Block);
            // The body has no braces of its own, so it ends at the next case or at the brace of
            // the switch.
            while (!sees("case") && !sees("default") && !sees("}")) {
                if (token().kind == ScriptToken::End) failExpecting("}");
                statement(*body);
            }
            entry->parts = {matched, guard, finish(body)};
            made->parts.push_back(finish(entry));
        }
        return finish(made);
    }

    // Directly after `case`, both `,` and `|` separate alternatives. Inside brackets a comma
    // separates elements, so `eitherPattern` takes only `|`. A single pattern is returned without
    // a wrapper.
    Node* patterns(std::size_t firstBound) {
        Node* either = node(Node::EitherPattern);
        do either->parts.push_back(pattern(firstBound));
        while (take(",") || take("|"));
        return either->parts.size() == 1 ? either->parts[0] : finish(either);
    }
    Node* pattern(std::size_t firstBound) {
        Nested nested(*this);
        // Reads the parts of a list, record or constructor pattern up to `end`. A part of a record
        // is wrapped in an Entry that holds the name of the field.
        const auto inner = [&](Node* made, std::string_view end) {
            while (!sees(end)) {
                Node* entry = nullptr;
                if (made->kind == Node::RecordPattern) {
                    entry = node(Node::Entry);
                    entry->text = fieldName();
                    expect(":");
                }
                Node* part = eitherPattern(firstBound);
                if (entry) entry->parts = {part};
                made->parts.push_back(entry ? finish(entry) : part);
                if (!take(",")) break;
            }
            expect(end);
            return finish(made);
        };
        if (take("[")) return inner(node(Node::ListPattern), "]");
        if (take("{")) return inner(node(Node::RecordPattern), "}");
        if (take("(")) {
            Node* made = eitherPattern(firstBound);
            expect(")");
            return made;
        }
        // Literals and keywords such as `true` and `null` are values. Operators above level 6
        // still belong to them, so `1 + 2 | 4` gives the two patterns `1 + 2` and `4`.
        if (!seesName()) return binary(6); // stops at |, which separates patterns
        if (take("_")) return node(Node::AnyPattern);
        const std::string_view bound = token().text;
        // A lower-case name without a dot binds the value. `None` and `Color.Red` are looked up
        // instead.
        if (!isCapital(bound) && !following().is(".")) {
            ++at_;
            Node* made = node(Node::BindPattern);
            // Each side of `A(x) | B(x)` binds the same x.
            const auto known = std::find_if(inScope_.begin() + firstBound, inScope_.end(),
                                            [&](Variable* variable) { return variable->name == bound; });
            // The search starts at this case's own variables, so an outer variable of the same
            // name is hidden and not reused.
            made->variables = {known != inScope_.end() ? *known : declare(bound)};
            return made;
        }
        const std::string_view whole = path();
        Node* made = node(Node::EnumPattern, {named(whole)});
        // Keeps the last name, `Some` for `Option.Some`. Without a dot, `rfind` gives npos, and
        // npos + 1 wraps to 0, so the whole name is kept.
        made->text = whole.substr(whole.rfind('.') + 1);
        return take("(") ? inner(made, ")") : made;
    }
    Node* eitherPattern(std::size_t firstBound) {
        Node* either = node(Node::EitherPattern);
        do either->parts.push_back(pattern(firstBound));
        while (take("|"));
        return either->parts.size() == 1 ? either->parts[0] : finish(either);
    }

    // The first part is the class and the others are the arguments. Type parameters are read over.
    Node* creation() {
        const int line = token().line;
        Node* made = node(Node::New);
        made->parts = {named(path())};
        typeParameters();
        expect("(");
        arguments(made->parts, ")");
        made->line = line;
        return finish(made);
    }

    Node* typeCast() {
        if (!take("(")) return unary(false);
        Node* operand = expression();
        if (take(",")) {
            // Only a type that starts with a name makes a Cast node. Others, such as `{x:Int}`,
            // are read over, and the operand is returned as it is, like for `cast a` without
            // brackets.
            if (!seesName()) {
                type();
            } else {
                const std::string_view typeName = path();
                typeParameters();
                operand = node(Node::Cast, {operand, named(typeName)});
            }
        }
        expect(")");
        isClosed_ = false;
        return operand;
    }

    // Reads `(a)`, `(a : T)` or an arrow function `(a, b) -> …`.
    Node* bracket() {
        // What follows the matching bracket decides how the content is read: `(a, b) -> a` has
        // parameters to declare, `(a)` has a variable to look up.
        const int partner = token().partner;
        if (partner >= 0 && tokens_[std::min<std::size_t>(partner + 1, tokens_.size() - 1)].is("->"))
            return closed(arrowFunction());
        ++at_;
        Node* inner = expression();
        typeHint();
        expect(")");
        // Brackets open an expression again, so `(if (a) b else c).d` can go on with a field.
        isClosed_ = false;
        // The brackets end a chain with `?.`: `(a?.b).c` throws when a is null.
        return inner;
    }

    Node* list() {
        Node* made = node(Node::List);
        ++at_;
        arguments(made->parts, "]");
        // The elements are read before it is known what they belong to. The first one decides, and
        // in a map the others must have a `=>` too. Without elements it stays a List, which
        // `becomeMap` may change.
        if (!made->parts.empty() && made->parts[0]->kind == Node::Arrow) {
            made->kind = Node::Map;
            for (const Node* part : made->parts)
                if (part->kind != Node::Arrow) fail("Expected => in a map", part->line);
        }
        return finish(made);
    }

    // Looks ahead without reading. `{a: …` and `{"a": …` are records, `{a(); …` is a block. For
    // `{}`, the caller's context decides.
    bool isRecord(bool asStatement) const {
        const ScriptToken& second = following();
        if (second.is("}")) return !asStatement;
        const bool isField = second.kind == ScriptToken::Name ||
                             (second.kind == ScriptToken::Constant && second.value.isText());
        return isField && at_ + 2 < tokens_.size() && tokens_[at_ + 2].is(":");
    }
    // Accepts keywords and quoted names. A quoted name is copied into the tree, because the
    // returned view has to stay valid after this call.
    std::string_view fieldName() {
        const ScriptToken& field = token();
        const bool isText = field.kind == ScriptToken::Constant && field.value.isText();
        if (!isText && field.kind != ScriptToken::Name) failExpecting("a name");
        ++at_;
        return isText ? tree_.names.emplace_back(field.value.asText()) : field.text;
    }
    Node* record() {
        Node* made = node(Node::Record);
        expect("{");
        while (!sees("}")) {
            Node* entry = node(Node::Entry);
            entry->text = fieldName();
            expect(":");
            entry->parts = {expression()};
            made->parts.push_back(finish(entry));
            if (!take(",")) break;
        }
        expect("}");
        isClosed_ = false;
        return finish(made);
    }

    // The lexer delivers the text in pieces, with each inserted value between ValueBegin and
    // ValueEnd. A text `a`, a value `b` and a text `c` become three parts in this order.
    Node* templateText() {
        Node* made = node(Node::Template);
        ++at_;
        while (token().kind != ScriptToken::TemplateEnd) {
            if (token().kind == ScriptToken::Constant) {
                made->parts.push_back(constant(token().value));
                ++at_;
                continue;
            }
            // Also catches the end of the script, so an unfinished text can't carry the loop past
            // the last token.
            if (token().kind != ScriptToken::ValueBegin) failExpecting("'");
            ++at_;
            made->parts.push_back(expression());
            if (token().kind != ScriptToken::ValueEnd) failExpecting("}");
            ++at_;
        }
        ++at_;
        isClosed_ = false;
        return finish(made);
    }

    std::vector<ScriptToken> tokens_;
    const std::string& file_;
    std::size_t at_ = 0;
    int nesting_ = 0;
    // True if no operator can follow the last expression, for example because it ended with a block.
    bool isClosed_ = false;

    ScriptTree tree_;
    // The function whose code is being read. It becomes the owner of each variable declared
    // meanwhile.
    ScriptLambda* lambda_ = nullptr;
    int blocks_ = 0;               // open scopes
    std::vector<Node*> functions_; // functions declared at the top level
    // Both lists hold the same variables and must change together. This one is in order of
    // declaration, so that a Scope can undo it, and `visible_` finds them by name.
    std::vector<Variable*> inScope_;
    std::unordered_map<std::string_view, std::vector<Variable*>> visible_;
    std::unordered_set<std::string_view> globalMaps_; // variables declared as maps
};
}

// Uses a new parser each time, because `run` moves the tree out and leaves the parser at the end
// of its tokens.
ScriptTree parseScript(std::string_view text, const std::string& file) { return Parser(text, file).run(); }
