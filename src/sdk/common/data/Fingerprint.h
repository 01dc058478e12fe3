#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Vantor::CommonSdk::Data {

// A polynomial over the numbers 0 and 1: bit i is the term x^i. The operations hold for degrees below 64.
struct Polynomial {
    std::uint64_t bits = 0;

    int GetDegree() const;   // -1 of 0
    Polynomial operator^(Polynomial other) const { return {bits ^ other.bits}; }   // the sum and the difference
    Polynomial operator*(Polynomial other) const;
    Polynomial operator%(Polynomial other) const;
    bool operator==(const Polynomial&) const = default;
    std::string ToText() const;   // "x^3 + x^1 + 1"
};
Polynomial GetGreatestDivisor(Polynomial a, Polynomial b);

// A Rabin fingerprint: the remainder of all bytes so far, read as one polynomial. Texts of up to six bytes are their own.
class Fingerprint {
public:
    static constexpr Polynomial polynomial{0x0025668C2632E6DD};   // of degree 53

    explicit Fingerprint(std::string_view bytes = {}) { Push(bytes); }

    void Push(std::string_view bytes);
    void Reset() { value = 0; }
    std::int64_t Get() const { return static_cast<std::int64_t>(value); }

private:
    std::uint64_t value = 0;
};

}  // namespace Vantor::CommonSdk::Data
