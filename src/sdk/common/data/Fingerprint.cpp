#include "sdk/common/data/Fingerprint.h"

#include <array>
#include <bit>
#include <stdexcept>

#include <fmt/format.h>

namespace Vantor::CommonSdk::Data {
namespace {

constexpr int degree = std::bit_width(Fingerprint::polynomial.bits) - 1;

// For each value of the highest byte: the bits to XOR when Push() shifts that byte out.
const std::array<std::uint64_t, 256>& GetPushTable() {
    static const auto table = [] {
        std::array<std::uint64_t, 256> made;
        for (std::uint64_t i = 0; i < made.size(); ++i) {
            const Polynomial shifted{i << degree};
            made[i] = (shifted ^ (shifted % Fingerprint::polynomial)).bits;
        }
        return made;
    }();
    return table;
}

}  // namespace

int Polynomial::GetDegree() const { return static_cast<int>(std::bit_width(bits)) - 1; }

Polynomial Polynomial::operator*(Polynomial other) const {
    Polynomial product;
    for (int i = 0; i <= GetDegree(); ++i) {
        if (bits >> i & 1) product.bits ^= other.bits << i;
    }
    return product;
}

Polynomial Polynomial::operator%(Polynomial other) const {
    if (other.bits == 0) throw std::invalid_argument("a polynomial can't be divided by 0");
    Polynomial rest = *this;
    const int otherDegree = other.GetDegree();
    while (rest.GetDegree() >= otherDegree) rest.bits ^= other.bits << (rest.GetDegree() - otherDegree);
    return rest;
}

std::string Polynomial::ToText() const {
    std::string text;
    for (int i = GetDegree(); i >= 0; --i) {
        if (bits >> i & 1) text += (text.empty() ? "" : " + ") + (i == 0 ? "1" : fmt::format("x^{}", i));
    }
    return text;
}

Polynomial GetGreatestDivisor(Polynomial a, Polynomial b) {
    while (b.bits != 0) a = std::exchange(b, a % b);
    return a;
}

void Fingerprint::Push(std::string_view bytes) {
    const auto& table = GetPushTable();
    for (const char byte : bytes) {
        value = table[value >> (degree - 8) & 0xFF] ^ (value << 8 | static_cast<unsigned char>(byte));
    }
}

}  // namespace Vantor::CommonSdk::Data
