#include "sdk/common/data/Fingerprint.h"

#include <array>
#include <bit>
#include <stdexcept>

#include <fmt/format.h>

namespace Vantor::CommonSdk::Data {
namespace {

constexpr int fingerprintBits = std::bit_width(Fingerprint::polynomial.bits) - 1;   // 53

// A fingerprint is a checksum of some data. Like a CRC, it is the remainder of a division by a constant. It has 53 bits, and each
// new byte of the data makes it 8 bits longer. So the 8 highest bits must be removed. To keep their effect, the remainder of these
// bits alone is added to the other bits. An XOR with a single number does both. This function returns a table with these numbers,
// one for each value of the 8 bits.
const std::array<std::uint64_t, 256>& GetPushTable() {
    static const auto table = [] {
        std::array<std::uint64_t, 256> replacements;
        for (std::uint64_t highestByte = 0; highestByte < replacements.size(); ++highestByte) {
            const Polynomial excess{highestByte << fingerprintBits};
            const Polynomial remainder = excess % Fingerprint::polynomial;
            replacements[highestByte] = excess.bits ^ remainder.bits;   // removes the 8 bits, and adds their remainder
        }
        return replacements;
    }();
    return table;
}

}  // namespace

int Polynomial::GetDegree() const { return static_cast<int>(std::bit_width(bits)) - 1; }

// Adds up the other polynomial, once for each power of x in this polynomial. As all coefficients are 0 or 1, XOR is the addition,
// and a shift multiplies by a power of x.
Polynomial Polynomial::operator*(Polynomial other) const {
    Polynomial product;
    for (int i = 0; i <= GetDegree(); ++i) {
        if (bits >> i & 1) product.bits ^= other.bits << i;
    }
    return product;
}

// Returns the remainder of the division. Each step subtracts a multiple of the other polynomial that removes the highest power of
// x. As all coefficients are 0 or 1, XOR is the subtraction.
Polynomial Polynomial::operator%(Polynomial other) const {
    if (other.bits == 0) throw std::invalid_argument("a polynomial can't be divided by 0");
    Polynomial remainder = *this;
    const int otherDegree = other.GetDegree();
    while (remainder.GetDegree() >= otherDegree) remainder.bits ^= other.bits << (remainder.GetDegree() - otherDegree);
    return remainder;
}

// Returns the polynomial in a readable form, for example "x^3 + x^1 + 1".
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

// A fingerprint is a checksum: a number that shows whether data has changed. This function adds more bytes to the data. It
// calculates the new checksum like the well-known CRC.
void Fingerprint::Push(std::string_view bytes) {
    const auto& table = GetPushTable();
    for (const char byte : bytes) {
        const auto highestByte = value >> (fingerprintBits - 8) & 0xFF;
        const auto valueWithByte = value << 8 | static_cast<unsigned char>(byte);   // 8 bits longer than a fingerprint
        // The table has a number for each highest byte. The XOR with this number removes the byte, and changes the other bits so
        // that the result still depends on it.
        value = valueWithByte ^ table[highestByte];
    }
}

}  // namespace Vantor::CommonSdk::Data
