#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

#include <fmt/format.h>

#include "engine/core/Log.h"

namespace Corvex::Assertions {

// Runtime checks. A failed check logs a warning with the caller's line number and then returns, so the code that follows
// must also be safe if the check has failed.
class Assert {
    struct Equality;

public:
    static void IsTrue(bool condition, std::string_view message = {}, int sourceLineNumber = __builtin_LINE()) {
        if (!condition) Fail(BooleanFailureMessage(true), message, sourceLineNumber);
    }
    static void IsFalse(bool condition, std::string_view message = {}, int sourceLineNumber = __builtin_LINE()) {
        if (condition) Fail(BooleanFailureMessage(false), message, sourceLineNumber);
    }

    // For pointers, handles, std::optional and std::function. A handle to a destroyed object counts as null.
    template <class T>
    static void IsNull(const T& value, std::string_view message = {}, int sourceLineNumber = __builtin_LINE()) {
        if (!IsAbsent(value)) Fail(NullFailureMessage(true), message, sourceLineNumber);
    }
    template <class T>
    static void IsNotNull(const T& value, std::string_view message = {}, int sourceLineNumber = __builtin_LINE()) {
        if (IsAbsent(value)) Fail(NullFailureMessage(false), message, sourceLineNumber);
    }

    template <class T, class U, class Comparer = Equality>
    static void AreEqual(const T& expected, const U& actual, std::string_view message = {},
                         const Comparer& comparer = {}, int sourceLineNumber = __builtin_LINE()) {
        if (comparer(expected, actual)) return;
        Fail(GetEqualityMessage(ToText(actual), ToText(expected), /*expectEqual=*/true), message, sourceLineNumber);
    }
    template <class T, class U, class Comparer = Equality>
    static void AreNotEqual(const T& expected, const U& actual, std::string_view message = {},
                            const Comparer& comparer = {}, int sourceLineNumber = __builtin_LINE()) {
        if (!comparer(expected, actual)) return;
        Fail(GetEqualityMessage(ToText(actual), ToText(expected), /*expectEqual=*/false), message, sourceLineNumber);
    }

    // Used by ASSERT_PRESENT. `names` contains the names of all values, separated by commas.
    template <class... T>
    static void ArePresent(int sourceLineNumber, std::string_view names, const T&... values) {
        const auto check = [&](const auto& value) {
            const std::string_view name = names.substr(0, names.find(','));
            // IsNotNull() would also check this, but its message takes time to build.
            if (IsAbsent(value)) IsNotNull(value, std::string(name) + " != null", sourceLineNumber);
            names.remove_prefix(std::min(name.size() + 2, names.size()));
        };
        (check(values), ...);
    }

private:
    template <class T>
    static constexpr bool isPlain =
        std::is_arithmetic_v<T> || std::is_enum_v<T> || !std::constructible_from<bool, const T&>;
    template <class T>
    static constexpr bool isObject = requires(const T& value) { value->IsDestroyed(); };

    // Returns true for null pointers, empty optionals and destroyed objects. Numbers are never absent.
    template <class T>
    static bool IsAbsent(const T& value) {
        if constexpr (requires { value.is_null(); }) {
            return value.is_null();
        } else if constexpr (isPlain<T>) {
            return false;
        } else if constexpr (isObject<T>) {
            return !value || value->IsDestroyed();
        } else {
            return !value;
        }
    }

    struct Equality {
        // Compares two values like ==, except for handles to objects. These are equal if they refer to the same object, or if both
        // objects are missing.
        template <class T, class U>
        bool operator()(const T& a, const U& b) const {
            if constexpr (isObject<T> && isObject<U>) {
                if (IsAbsent(a) || IsAbsent(b)) return IsAbsent(a) && IsAbsent(b);
                return &*a == &*b;
            } else if constexpr (std::integral<T> && std::integral<U>) {
                // Without the conversion, a negative number would become a large unsigned one in comparisons with unsigned numbers.
                return static_cast<std::int64_t>(a) == static_cast<std::int64_t>(b);
            } else {
                return a == b;
            }
        }
    };

    template <class T>
    static std::string ToText(const T& value) {   // for the log
        if constexpr (std::same_as<T, bool>) {
            return value ? "True" : "False";
        } else if constexpr (std::is_enum_v<T>) {
            return fmt::to_string(static_cast<std::underlying_type_t<T>>(value));
        } else if constexpr (std::is_arithmetic_v<T> || std::convertible_to<const T&, std::string_view>) {
            return fmt::format("{}", value);
        } else if constexpr (requires { std::string(value.ToString()); }) {
            return value.ToString();
        } else if constexpr (requires { value.has_value(); }) {
            return value ? ToText(*value) : std::string();
        } else {
            return IsAbsent(value) ? std::string() : Engine::DemangleTypeName(typeid(T));
        }
    }

    static std::string BooleanFailureMessage(bool expected);
    static std::string NullFailureMessage(bool expectNull);
    static std::string GetEqualityMessage(const std::string& actual, const std::string& expected, bool expectEqual);
    static std::string GetMessage(std::string_view failureMessage, std::string_view expected);

    static void Fail(const std::string& message, std::string_view userMessage, int sourceLineNumber);
};

}  // namespace Corvex::Assertions

// Logs a warning for each argument that is null: ASSERT_PRESENT(headerText, messageText);
#define ASSERT_PRESENT(...) ::Corvex::Assertions::Assert::ArePresent(__LINE__, #__VA_ARGS__, __VA_ARGS__)
