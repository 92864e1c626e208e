// The functions of the game that every Lua script can call. Each file registers its own:
//
//     LuaFunctions::add("setHealth", &setHealth, {1});
//
// The braces hold default values for the last parameters. A function replaces an earlier one of the same
// name. TambloLua::lastCalledScript is the script that calls the function.
#pragma once

#include "core/core.h"

#include <cmath>

class LuaFunctions {
public:
    using Arguments = std::span<const Value>;

    template<class R, class... A>
    static void add(const std::string& name, R (*function)(A...), std::vector<Value> defaults = {}) {
        addCallable(name, new Typed<R (*)(A...), R, A...>(function, std::move(defaults)));
    }
    template<class R, class... A>
    static void add(const std::string& name, const Function<R(A...)>& function,
                    std::vector<Value> defaults = {}) {
        addCallable(name, new Typed<Function<R(A...)>, R, A...>(function, std::move(defaults)));
    }
    // Registers all functions when it is called for the first time.
    static void addAll();

private:
    static void addScripts();
    static void addSong();
    static void addCamera();
    static void addSprites();
    static void addTweens();
    static void addSounds();
    static void addInput();
    static void addCutscenes();
    static void addOwn();
    static void addCallable(const std::string& name, Callable* function);

    // Whether the script has passed this argument. Where a number is expected, NaN and texts without a number
    // count as nil.
    template<class T> static bool isGiven(const Value& value) {
        if (value.isNull()) return false;
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
            if (value.isFloat()) return !std::isnan(value.asFloat());
            if (value.isText()) return hasNumber(value.asText());
        }
        return true;
    }
    static bool hasNumber(const std::string& text);

    template<class F, class R, class... A> struct Typed final : Callable {
        Typed(const F& function, std::vector<Value> defaults)

            : function(function), defaults(std::move(defaults)) {}
        Value call(Arguments given) override { return callWith(given, std::index_sequence_for<A...>()); }

        template<std::size_t... I> Value callWith(Arguments given, std::index_sequence<I...>) {
            if constexpr (std::is_void_v<R>) {
                function(argument<std::remove_cvref_t<A>>(given, I)...);
                return {};
            } else {
                return function(argument<std::remove_cvref_t<A>>(given, I)...);
            }
        }
        template<class T> T argument(Arguments given, std::size_t i) const {
            if (i < given.size() && isGiven<T>(given[i])) return given[i].template to<T>();
            const std::size_t required = sizeof...(A) - defaults.size();
            return (i < required ? Value() : defaults[i - required]).template to<T>();
        }

        const F function;
        const std::vector<Value> defaults;
    };
};
