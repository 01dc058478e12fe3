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

    virtual std::int64_t GetCurrentTimeMillis() const = 0;   // since 1970, UTC
    virtual std::optional<int> GetTimeZoneOffsetSeconds() const = 0;
};

class TimeFunctions : public ITimeFunctions {
public:
    using GetOffset = std::function<std::chrono::milliseconds()>;
    explicit TimeFunctions(GetOffset getTimezoneOffset = {}) : getTimezoneOffset(std::move(getTimezoneOffset)) {}

    static const std::shared_ptr<const ITimeFunctions>& GetInstance();   // without an offset

    std::int64_t GetCurrentTimeMillis() const override;
    std::optional<int> GetTimeZoneOffsetSeconds() const override;

private:
    const GetOffset getTimezoneOffset;
};

// Makes of a clock that players may set back one that only goes on: it counts from where it stood. What waits for a moment
// measures it so, or it would wait until the old hour returns.
class ForwardTime {
public:
    std::int64_t Follow(std::int64_t now) {
        ahead += std::max<std::int64_t>(last - now, 0);
        last = now;
        return now + ahead;
    }

private:
    std::int64_t last = 0;
    std::int64_t ahead = 0;
};

}  // namespace Vantor::CommonSdk
