#pragma once

#include <string>
#include <vector>

#include "game/foundation/settings/JsonSetting.h"

namespace Corvex {

class CorvexConfigurable;

extern template class JsonSetting<std::vector<Engine::Json>>;

// The last runs of events, offers and tasks that ended by their date, each as its state was then. A phone's clock may be set to any
// date: once it is right again, what isn't over goes on where it was.
class EndedRuns : public JsonSetting<std::vector<Engine::Json>> {
public:
    EndedRuns() : JsonSetting("endedRuns", {}) {}

    void Keep(const std::string& state, Engine::Json run);
    void ForgetWrongFuture();   // what began while the clock went ahead doesn't come back once that time is there
    bool HasOpen(const std::string& state, const CorvexConfigurable& record) const;
    Engine::Json TakeOpen(const std::string& state, const CorvexConfigurable& record);   // null if there is none
};

}  // namespace Corvex
