#pragma once

#include <cstddef>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

namespace Engine {

// Visits the fields of a record and their names, in order: visit("tileCount", record.tileCount).
//
// A plain struct says nothing for this: the compiler knows its fields. One with a base, with private fields or others
// that are no data, or with more than 48, names them itself, those of its base first:
//
//     template <class Fields>
//     void Describe(Fields& fields) {
//         Engine::ForEachField<StartCondition>(*this, fields);
//         fields("onlyPayers", onlyPayers);
//     }
template <class T, class Visit>
void ForEachField(T& record, Visit&& visit);

// ---

struct AnyValue {
    template <class T>
    operator T() const { __builtin_unreachable(); }
};

template <class T, std::size_t... I>
constexpr bool TakesValues(std::index_sequence<I...>) {
    return requires { T{(static_cast<void>(I), AnyValue())...}; };
}

template <class T, std::size_t count = 0>
constexpr std::size_t CountFields() {
    if constexpr (TakesValues<T>(std::make_index_sequence<count + 1>())) {
        return CountFields<T, count + 1>();
    } else {
        return count;
    }
}

// References to all fields. Structured bindings want their number written out, hence the macros.
template <class T>
constexpr auto TieFields(T& record) {
    constexpr std::size_t count = CountFields<std::remove_const_t<T>>();
    static_assert(count <= 48, "a record of more than 48 fields needs a Describe");
    if constexpr (count == 0) return std::tuple();
#define BIND(number, ...)                 \
    if constexpr (count == number) {      \
        auto& [__VA_ARGS__] = record;     \
        return std::tie(__VA_ARGS__);     \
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
struct Address {
    T address;
};

template <Address field>
constexpr std::string_view GetFieldName() {
    std::string_view text = __PRETTY_FUNCTION__;   // "… [field = Address<const int *>{&unmade.record.tileCount}]"
    text = text.substr(0, text.find_last_of('}'));
    text.remove_prefix(text.find_last_of('.') + 1);
    if (text.ends_with('_')) text.remove_suffix(1);   // keeps a name apart from a keyword
    return text;
}

template <class T, class Visit>
void ForEachField(T& record, Visit&& visit) {
    using Plain = std::remove_const_t<T>;
    if constexpr (requires(Plain& plain) { plain.Describe(visit); }) {
        const_cast<Plain&>(record).Describe(visit);
    } else {
        static_assert(std::is_aggregate_v<Plain>, "this type needs a Describe");
        const auto fields = TieFields(record);
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            (visit(GetFieldName<Address{&std::get<I>(TieFields(unmade<Plain>.record))}>(), std::get<I>(fields)), ...);
        }(std::make_index_sequence<std::tuple_size_v<decltype(fields)>>());
    }
}
#pragma clang diagnostic pop

}  // namespace Engine
