#pragma once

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

// Returns how many milliseconds the game has been running. Use this for delays: unlike the date, it never goes back.
std::int64_t GetRunningTimeMillis();

}  // namespace Vantor::CommonSdk
