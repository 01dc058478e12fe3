#pragma once

#include <string>
#include <vector>

#include "game/foundation/settings/JsonSetting.h"

namespace Corvex {

class CorvexConfigurable;

extern template class JsonSetting<std::vector<Engine::Json>>;

// Copies of events, offers and micro events that ended because of the date. If it turns out that the device's
// clock was wrong, they can resume.
class EndedRuns : public JsonSetting<std::vector<Engine::Json>> {
public:
    EndedRuns() : JsonSetting("endedRuns", {}) {}

    // `settingPath` is the path of the setting from which the run was copied, such as "dogChallenge".
    void Keep(const std::string& settingPath, Engine::Json run);
    void RemoveFutureRuns();   // drops runs whose start date is wrong, because it lies in the future

    // A run is unfinished if it isn't over according to the current date. TakeUnfinished() removes the run and returns it, or
    // returns null if there is none.
    bool HasUnfinished(const std::string& settingPath, const CorvexConfigurable& event) const;
    Engine::Json TakeUnfinished(const std::string& settingPath, const CorvexConfigurable& event);
};

}  // namespace Corvex
