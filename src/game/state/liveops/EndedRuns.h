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

    void Keep(const std::string& state, Engine::Json run);
    void RemoveFutureRuns();   // drops runs whose start date is wrong, because it lies in the future

    // A run is "open" if it isn't over according to the current date. TakeOpen() removes the open run
    // and returns it, or returns null.
    bool HasOpen(const std::string& state, const CorvexConfigurable& record) const;
    Engine::Json TakeOpen(const std::string& state, const CorvexConfigurable& record);
};

}  // namespace Corvex
