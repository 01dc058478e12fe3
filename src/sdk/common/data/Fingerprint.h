#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Vantor::CommonSdk::Data {

// A polynomial whose coefficients are 0 or 1: bit i belongs to x^i. The operations only work for degrees below 64.
struct Polynomial {
    std::uint64_t bits = 0;

    int GetDegree() const;   // -1 for the polynomial 0
    Polynomial operator^(Polynomial other) const { return {bits ^ other.bits}; }   // both the sum and the difference
    Polynomial operator*(Polynomial other) const;
    Polynomial operator%(Polynomial other) const;
    bool operator==(const Polynomial&) const = default;
    std::string ToText() const;   // "x^3 + x^1 + 1"
};
Polynomial GetGreatestDivisor(Polynomial a, Polynomial b);

// A Rabin fingerprint: the bytes are read as one polynomial, which is divided by `polynomial`. The remainder is the
// fingerprint. Up to six bytes are too few for the division, and are used as they are.
class Fingerprint {
public:
    static constexpr Polynomial polynomial{0x0025668C2632E6DD};   // has degree 53

    explicit Fingerprint(std::string_view bytes = {}) { Push(bytes); }

    void Push(std::string_view bytes);
    void Reset() { value = 0; }
    std::int64_t Get() const { return static_cast<std::int64_t>(value); }

private:
    std::uint64_t value = 0;
};

}  // namespace Vantor::CommonSdk::Data
