#pragma once

#include <array>
#include <cstddef>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Engine {

// Calls `visit` for each field of a record, in order: visit("tileCount", record.tileCount).
//
// Plain structs need no extra declaration, because the names come from the compiler. A struct must list its fields if
// it has a base class, private fields, fields that aren't data, or more than 48 fields:
//
//     FIELDS(tileCount, secondsActive)
//     FIELDS_AFTER(StartCondition, onlyPayers)   // visits the fields of the base class first
//
// If the data uses other names than the code, define Describe() instead:
//
//     template <class Fields>
//     void Describe(Fields&& fields) { fields("AdMob", adMob); }
template <class T, class Visit>
void ForEachField(T& record, Visit&& visit);

#define FIELDS(...)     \
    template <class Visit> \
    void Describe(Visit&& visit) { Engine::VisitNamed(#__VA_ARGS__, visit, __VA_ARGS__); }

#define FIELDS_AFTER(Base, ...)                                             \
    template <class Visit>                                                  \
    void Describe(Visit&& visit) {                                          \
        Engine::ForEachField<Base>(*this, visit);                           \
        Engine::VisitNamed(#__VA_ARGS__, visit __VA_OPT__(, ) __VA_ARGS__); \
    }

// Lists the fields of a component in its Describe(). Each field has the name of its variable:
//
//     void ScoreBar::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, scoreBar, scoreText); }
//
// If a field has another name, add it separately: fields("text", key).
#define LIST_FIELDS(fields, ...) ::Engine::VisitNamed(#__VA_ARGS__, fields, __VA_ARGS__)

// --- Implementation

// Removes the first name from a list such as "tileCount, secondsActive", and returns it.
std::string_view TakeFieldName(std::string_view& names);

template <class Visit, class... Field>
void VisitNamed(std::string_view names, Visit&& visit, Field&... field) {
    (visit(TakeFieldName(names), field), ...);
}

struct AnyValue {
    template <class T>
    operator T() const { __builtin_unreachable(); }
};

template <class T, std::size_t... I>
constexpr bool TakesValues(std::index_sequence<I...>) {
    return requires { T{(static_cast<void>(I), AnyValue())...}; };
}

// Counts the fields of a struct by binary search: a struct with n fields can be initialized with up to n values. The
// result is at least `atLeast` and less than `below`.
template <class T, std::size_t atLeast = 0, std::size_t below = 64>
constexpr std::size_t CountFields() {
    constexpr std::size_t middle = (atLeast + below) / 2;
    if constexpr (middle == atLeast) {
        return atLeast;
    } else if constexpr (TakesValues<T>(std::make_index_sequence<middle>())) {
        return CountFields<T, middle, below>();
    } else {
        return CountFields<T, atLeast, middle>();
    }
}

// Calls a function with all fields of a struct, for example use(record.tileCount, record.secondsActive).
template <class T, class Use>
constexpr auto UseFields(T& record, const Use& use) {
    constexpr std::size_t count = CountFields<std::remove_const_t<T>>();
    static_assert(count <= 48, "structs with more than 48 fields must list them in FIELDS()");
    if constexpr (count == 0) return use();
    // In C++, code that divides a struct into its fields must have a name for each of them. So each number of fields needs its own
    // code. The macros below write it for 1 to 48 fields. For example, they write this for two fields:
    //     if constexpr (count == 2) { auto& [z1, z2] = record; return use(z1, z2); }
    // And for ten fields, with eight more names:
    //     if constexpr (count == 10) { auto& [z1, z2, a1, a2, … a8] = record; return use(z1, z2, a1, a2, … a8); }
    // BIND_NEXT_EIGHT(8, EIGHT(a)) writes the code for 9 to 16 fields: the names a1 to a8, and one to eight names with z.
#define BIND(number, ...)             \
    if constexpr (count == number) {  \
        auto& [__VA_ARGS__] = record; \
        return use(__VA_ARGS__);      \
    }
#define EIGHT(x) x##1, x##2, x##3, x##4, x##5, x##6, x##7, x##8
#define BIND_NEXT_EIGHT(before, ...)                                        \
    BIND(before + 1, z1 __VA_OPT__(, ) __VA_ARGS__)                         \
    BIND(before + 2, z1, z2 __VA_OPT__(, ) __VA_ARGS__)                     \
    BIND(before + 3, z1, z2, z3 __VA_OPT__(, ) __VA_ARGS__)                 \
    BIND(before + 4, z1, z2, z3, z4 __VA_OPT__(, ) __VA_ARGS__)             \
    BIND(before + 5, z1, z2, z3, z4, z5 __VA_OPT__(, ) __VA_ARGS__)         \
    BIND(before + 6, z1, z2, z3, z4, z5, z6 __VA_OPT__(, ) __VA_ARGS__)     \
    BIND(before + 7, z1, z2, z3, z4, z5, z6, z7 __VA_OPT__(, ) __VA_ARGS__) \
    BIND(before + 8, EIGHT(z) __VA_OPT__(, ) __VA_ARGS__)
    BIND_NEXT_EIGHT(0)
    BIND_NEXT_EIGHT(8, EIGHT(a))
    BIND_NEXT_EIGHT(16, EIGHT(a), EIGHT(b))
    BIND_NEXT_EIGHT(24, EIGHT(a), EIGHT(b), EIGHT(c))
    BIND_NEXT_EIGHT(32, EIGHT(a), EIGHT(b), EIGHT(c), EIGHT(d))
    BIND_NEXT_EIGHT(40, EIGHT(a), EIGHT(b), EIGHT(c), EIGHT(d), EIGHT(e))
#undef BIND_NEXT_EIGHT
#undef EIGHT
#undef BIND
}

// ListFieldNames() lets the compiler print the addresses of all fields, such as "&unmade.record.tileCount". The object
// `unmade` is only declared for this purpose, and never defined.
template <class T>
struct Unmade {
    T record;
};
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wundefined-var-template"
#pragma clang diagnostic ignored "-Wundefined-internal"
template <class T>
extern const Unmade<T> unmade;

// C++ can't list the names of a struct's fields. But if the address of a field is the argument of a template, the compiler can
// write it as a text, which contains the name: "&unmade.record.tileCount". This function returns the addresses of all fields.
//
// They belong to the variable `unmade`, whose member `record` is a struct of type T. The variable is only declared, and never
// created, because the compiler doesn't need its contents to write the addresses.
template <class T>
constexpr auto GetFieldAddresses() {
    return UseFields(unmade<T>.record, [](const auto&... field) {
        return std::array<const void*, sizeof...(field)>{&field...};
    });
}

template <auto addresses>
consteval std::string_view ListFieldNames() {
    std::string_view text = __PRETTY_FUNCTION__;   // "… {{&unmade.record.tileCount, &unmade…}}]"
    return text.substr(text.find('&'));
}

// Calls `visit` with the name of each field, and the field itself. Uses the struct's own Describe(), for example from FIELDS(). If
// there is none, the names come from the compiler.
template <class T, class Visit>
void ForEachField(T& record, Visit&& visit) {
    using Plain = std::remove_const_t<T>;
    if constexpr (requires(Plain& plain) { plain.Describe(visit); }) {
        // Describe() isn't const, because it is also used to fill records. `visit` must not change the fields of a const record.
        const_cast<Plain&>(record).Describe(visit);
    } else {
        static_assert(std::is_aggregate_v<Plain>, "this type must list its fields in FIELDS()");
        UseFields(record, [&](auto&... field) {
            if constexpr (sizeof...(field) > 0) {
                constexpr std::string_view fieldNames = ListFieldNames<GetFieldAddresses<Plain>()>();
                VisitNamed(fieldNames, visit, field...);
            }
        });
    }
}
#pragma clang diagnostic pop

}  // namespace Engine
