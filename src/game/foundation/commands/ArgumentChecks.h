#pragma once

#include <string_view>

namespace CommandLibrary {

[[noreturn]] void ThrowArgumentNull(std::string_view argumentName);
[[noreturn]] void ThrowArgumentOutOfRange(std::string_view argumentName, double value, std::string_view message);

template <class T>
const T& CheckArgumentNonNull(const T& argument, std::string_view argumentName) {
    if (!argument) ThrowArgumentNull(argumentName);
    return argument;
}

inline void CheckDurationGreaterThanZero(double duration) {
    if (duration <= 0) ThrowArgumentOutOfRange("duration", duration, "duration must be > 0");
}
inline void CheckDurationGreaterThanOrEqualToZero(double duration) {
    if (duration < 0) ThrowArgumentOutOfRange("duration", duration, "duration must be >= 0");
}

}  // namespace CommandLibrary
