#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Services {

// Random numbers that can be repeated: the same seed and questions always give the same answer.
//
//     const Dice person = Dice(seed)[17];
//     person["age"].Between(18, 80)
class Dice {
public:
    // Something to ask the dice about: a word or a number.
    struct Question {
        consteval Question(const char* word) : Question(std::string_view(word)) {}
        constexpr Question(std::string_view text) {
            for (const char letter : text) value = (value ^ static_cast<unsigned char>(letter)) * 0x100000001b3;
        }
        Question(const std::string& text) : Question(std::string_view(text)) {}
        constexpr Question(std::int64_t number) : value(static_cast<std::uint64_t>(number)) {}

        std::uint64_t value = 0xcbf29ce484222325;
    };

    constexpr explicit Dice(std::uint64_t seed) : state(seed) {}
    constexpr Dice operator[](Question question) const {
        return Dice(Mix(state ^ Mix(question.value + 0x9e3779b97f4a7c15)));
    }

    constexpr std::uint64_t GetBits() const { return state; }
    constexpr double Roll() const { return static_cast<double>(state >> 11) * 0x1p-53; }   // at least 0, less than 1
    constexpr bool Happens(double chance) const { return Roll() < chance; }
    constexpr int Below(int end) const { return static_cast<int>(Roll() * end); }   // at least 0, less than `end`
    constexpr double Between(double low, double high) const { return low + Roll() * (high - low); }

private:
    static constexpr std::uint64_t Mix(std::uint64_t bits) {
        bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9;
        bits = (bits ^ (bits >> 27)) * 0x94d049bb133111eb;
        return bits ^ (bits >> 31);
    }

    std::uint64_t state;
};

}  // namespace Services
