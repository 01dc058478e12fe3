#pragma once

#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Deadline.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A moment, kept in Unix milliseconds.
class SettingTimestamp : public Setting<std::int64_t> {
public:
    SettingTimestamp(std::string name, std::int64_t milliseconds) : Setting(std::move(name), milliseconds) {}
    SettingTimestamp(std::string name, Engine::UtcTime date)
        : SettingTimestamp(std::move(name), Extension::DateTimeExtension::ToUnixMS(date)) {}

    Engine::UtcTime GetDate() const { return Engine::UtcTime(std::chrono::milliseconds(GetValue())); }
    void SetDate(Engine::UtcTime date) { SetValue(Extension::DateTimeExtension::ToUnixMS(date)); }

    // Of a deadline, which lasts so long at most.
    double GetSecondsLeft(Deadline::Seconds longest) const { return Deadline(GetDate(), longest).GetSecondsLeft(); }
    void SetSecondsLeft(double seconds);

    double GetSecondsSince() const;   // negative if it is still to come
};

}  // namespace Corvex
