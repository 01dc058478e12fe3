#pragma once

#include <array>
#include <cstddef>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Engine {

// Visits the fields of a record and their names, in order: visit("tileCount", record.tileCount).
//
// A plain struct says nothing for this: the compiler knows its fields. One with a base, with private fields or others
// that are no data, or with more than 48, names them once more, inside:
//
//     FIELDS(tileCount, secondsActive)
//     FIELDS_AFTER(StartCondition, onlyPayers)   // those of its base come first
//
// Where the data has other names than the code, a Describe gives both:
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

// The same within a Describe: names authored fields as their variables are called.
//
//     void ScoreBar::Describe(Engine::Fields& fields) { AUTHORED(fields, scoreBar, scoreText); }
//
// One that is called otherwise there is named by itself: fields("text", key).
#define AUTHORED(fields, ...) ::Engine::VisitNamed(#__VA_ARGS__, fields, __VA_ARGS__)

// ---

// The first of the names, which stand as code lists them: "tileCount, secondsActive".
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

// At least the first, and fewer than the second.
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

// Gives all fields of a record to a function. Structured bindings want their number written out, hence the macros.
template <class T, class Use>
constexpr auto UseFields(T& record, const Use& use) {
    constexpr std::size_t count = CountFields<std::remove_const_t<T>>();
    static_assert(count <= 48, "a record of more than 48 fields needs its FIELDS");
    if constexpr (count == 0) return use();
#define BIND(number, ...)             \
    if constexpr (count == number) {  \
        auto& [__VA_ARGS__] = record; \
        return use(__VA_ARGS__);      \
    }
#define EIGHT(x) x##1, x##2, x##3, x##4, x##5, x##6, x##7, x##8
#define BIND_EIGHT(before, ...)                                  \
    BIND(before + 1, __VA_ARGS__ z1)                             \
    BIND(before + 2, __VA_ARGS__ z1, z2)                         \
    BIND(before + 3, __VA_ARGS__ z1, z2, z3)                     \
    BIND(before + 4, __VA_ARGS__ z1, z2, z3, z4)                 \
    BIND(before + 5, __VA_ARGS__ z1, z2, z3, z4, z5)             \
    BIND(before + 6, __VA_ARGS__ z1, z2, z3, z4, z5, z6)         \
    BIND(before + 7, __VA_ARGS__ z1, z2, z3, z4, z5, z6, z7)     \
    BIND(before + 8, __VA_ARGS__ EIGHT(z))
    BIND_EIGHT(0)
    BIND_EIGHT(8, EIGHT(a), )
    BIND_EIGHT(16, EIGHT(a), EIGHT(b), )
    BIND_EIGHT(24, EIGHT(a), EIGHT(b), EIGHT(c), )
    BIND_EIGHT(32, EIGHT(a), EIGHT(b), EIGHT(c), EIGHT(d), )
    BIND_EIGHT(40, EIGHT(a), EIGHT(b), EIGHT(c), EIGHT(d), EIGHT(e), )
#undef BIND_EIGHT
#undef EIGHT
#undef BIND
}

// A record that is never made: only the addresses of its fields are named.
template <class T>
struct Unmade {
    T record;
};
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wundefined-var-template"
#pragma clang diagnostic ignored "-Wundefined-internal"
template <class T>
extern const Unmade<T> unmade;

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

template <class T, class Visit>
void ForEachField(T& record, Visit&& visit) {
    using Plain = std::remove_const_t<T>;
    if constexpr (requires(Plain& plain) { plain.Describe(visit); }) {
        const_cast<Plain&>(record).Describe(visit);
    } else {
        static_assert(std::is_aggregate_v<Plain>, "this type needs its FIELDS");
        UseFields(record, [&](auto&... field) {
            if constexpr (sizeof...(field) > 0) {
                VisitNamed(ListFieldNames<GetFieldAddresses<Plain>()>(), visit, field...);
            }
        });
    }
}
#pragma clang diagnostic pop

}  // namespace Engine
