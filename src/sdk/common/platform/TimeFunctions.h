#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

namespace Vantor::CommonSdk {

// The clock of the SDKs.
class ITimeFunctions {
public:
    virtual ~ITimeFunctions() = default;

    virtual std::int64_t GetCurrentTimeMillis() const = 0;   // Unix time
    virtual std::optional<int> GetTimeZoneOffsetSeconds() const = 0;
};

class TimeFunctions : public ITimeFunctions {
public:
    using GetOffset = std::function<std::chrono::milliseconds()>;
    explicit TimeFunctions(GetOffset getTimezoneOffset = {}) : getTimezoneOffset(std::move(getTimezoneOffset)) {}

    static const std::shared_ptr<const ITimeFunctions>& GetInstance();   // has no time zone offset

    std::int64_t GetCurrentTimeMillis() const override;
    std::optional<int> GetTimeZoneOffsetSeconds() const override;

private:
    const GetOffset getTimezoneOffset;
};

// Follows a clock, but never goes back: if the player sets the clock back, this time continues from where it was. Use
// MonotonicTime for delays. If a delay used the clock itself, it would last until the clock has caught up again.
class MonotonicTime {
public:
    // Returns the time for the current time of the clock.
    std::int64_t Advance(std::int64_t clockTime) {
        ahead += std::max<std::int64_t>(last - clockTime, 0);
        last = clockTime;
        return clockTime + ahead;
    }

private:
    std::int64_t last = 0;
    std::int64_t ahead = 0;   // how far the clock was set back in total
};

}  // namespace Vantor::CommonSdk
