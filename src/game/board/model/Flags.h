#pragma once

#include <type_traits>

namespace Corvex::Zuzivaz {

// Set areFlags to true for an enum whose values are single bits. The operators below then work for it.
template <class E>
inline constexpr bool areFlags = false;

template <class E>
    requires areFlags<E>
constexpr E operator|(E a, E b) {
    using Bits = std::underlying_type_t<E>;
    return static_cast<E>(static_cast<Bits>(a) | static_cast<Bits>(b));
}
template <class E>
    requires areFlags<E>
constexpr E operator&(E a, E b) {
    using Bits = std::underlying_type_t<E>;
    return static_cast<E>(static_cast<Bits>(a) & static_cast<Bits>(b));
}
template <class E>
    requires areFlags<E>
constexpr E& operator|=(E& a, E b) {
    return a = a | b;
}

}  // namespace Corvex::Zuzivaz
