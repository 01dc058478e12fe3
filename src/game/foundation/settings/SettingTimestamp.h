#pragma once

#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Deadline.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A date, stored in Unix milliseconds.
class SettingTimestamp : public Setting<std::int64_t> {
public:
    SettingTimestamp(std::string name, std::int64_t milliseconds) : Setting(std::move(name), milliseconds) {}
    SettingTimestamp(std::string name, Engine::UtcTime date)
        : SettingTimestamp(std::move(name), Extension::DateTimeExtension::ToUnixMS(date)) {}

    Engine::UtcTime GetDate() const { return Engine::UtcTime(std::chrono::milliseconds(GetValue())); }
    void SetDate(Engine::UtcTime date) { SetValue(Extension::DateTimeExtension::ToUnixMS(date)); }

    // For dates that are deadlines. `maxDuration` is the longest time that can be left: see Deadline.
    double GetSecondsLeft(Deadline::Seconds maxDuration) const { return Deadline(GetDate(), maxDuration).GetSecondsLeft(); }
    void SetSecondsLeft(double seconds);

    double GetSecondsSince() const;   // negative if the date is in the future
};

}  // namespace Corvex
