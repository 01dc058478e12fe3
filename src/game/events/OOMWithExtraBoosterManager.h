#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/config/records/LevelTuning.h"

namespace Corvex {

namespace AnalyticsDataDispatching {
struct AnalyticsContinueData;
}
namespace Zuzivaz {
class GameModel;
}

// Makes the shuffle richer with which a lost level goes on: it also puts boosters on the board, more with each loss.
class OOMWithExtraBoosterManager : public Engine::Component {
public:
    void PrepareOOMConfig(int continuesUsed);   // at each loss in a level
    bool IsOOMWithExtraBoosterEnabled() const;  // and the player knows these boosters

    int GetOverridePrice() const { return step ? step->overridePrice : 0; }   // in gold; 0: the usual one
    std::vector<std::string> GetBoostersForLayout() const;
    void AddAnalyticsData(AnalyticsDataDispatching::AnalyticsContinueData& data) const;

    void AddBoosters(Zuzivaz::GameModel& model);   // once
    void EndOffer() { step.reset(); }              // the level is over, or went on without a shuffle

private:
    OOMWithExtraBooster currentConfig;
    std::optional<OOMWithExtraBooster::Settings> step;   // none: the shuffle is a plain one
};

}  // namespace Corvex
