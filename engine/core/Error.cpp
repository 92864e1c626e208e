#include "core/core.h"

#include <backtrace.h>
#include <cxxabi.h>

#include <cstdlib>

namespace {
constexpr std::size_t deepestStack = 64;

backtrace_state* symbols() {
    static backtrace_state* state = backtrace_create_state(
        nullptr, 1, [](void*, const char*, int) {}, nullptr);
    return state;
}

std::string readableName(const char* name) {
    if (!name) return "";
    int status = 0;
    char* readable = abi::__cxa_demangle(name, nullptr, nullptr, &status);
    std::string text = status == 0 ? readable : name;
    std::free(readable);
    return text;
}
}

Error::Error(std::string message) : message_(std::move(message)) {
    addresses_.reserve(deepestStack);
    backtrace_simple(
        symbols(), 1,
        [](void* data, uintptr_t address) -> int {
            auto& addresses = *static_cast<std::vector<void*>*>(data);
            addresses.push_back(reinterpret_cast<void*>(address));
            return addresses.size() == deepestStack;
        },
        [](void*, const char*, int) {}, &addresses_);
}

std::vector<Error::Frame> Error::stack() const {
    std::vector<Frame> frames;
    for (void* address : addresses_)
        backtrace_pcinfo(
            symbols(), reinterpret_cast<uintptr_t>(address),
            [](void* data, uintptr_t, const char* file, int line, const char* function) -> int {
                if (file)
                    static_cast<std::vector<Frame>*>(data)->push_back({readableName(function), file, line});
                return 0;
            },
            [](void*, const char*, int) {}, &frames);
    return frames;
}

void throwNullReference() { throw Error("Null Object Reference"); }

static std::string details(Exception& exception) {
    std::string text = "Exception: " + exception.message;
    if (exception.error)
        for (const Error::Frame& frame : exception.error->stack())
            text += "\nCalled from " + frame.file + " line " + std::to_string(frame.line);
    return text;
}

const Class& Exception::classTable() {
    static const Class& table = define<Exception, Object>("haxe.Exception")
                                    .constructor<std::string>()
                                    .field("message", &Exception::message)
                                    .property("stack", &Exception::stack)
                                    .method("toString", &Exception::toString)
                                    .method("details", &details);
    return table;
}

Value Exception::stack() const {
    List<Value> stack;
    if (error)
        for (const Error::Frame& frame : error->stack())
            stack.push(Record{{"file", frame.file}, {"line", frame.line}});
    return stack;
}

Value thrownValue(const std::exception& error) {
    if (auto* thrown = dynamic_cast<const ThrownValue*>(&error)) return thrown->value;
    const Ref<Exception> exception = make<Exception>(error.what());
    if (auto* own = dynamic_cast<const Error*>(&error)) exception->error = *own;
    return exception;
}
