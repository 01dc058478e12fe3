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

// Players who run out of moves can pay to continue the level with a shuffled board. This class adds boosters to that board. The
// boosters and the price depend on how often the player has continued the level.
class OOMWithExtraBoosterManager : public Engine::Component {
public:
    void ChooseExtraBoosters(int continuesUsed);   // call it each time the player runs out of moves
    // Returns false if the shuffle adds no boosters, or if the player hasn't seen the tutorials for three boosters yet.
    bool IsOOMWithExtraBoosterEnabled() const;

    int GetOverridePrice() const { return continueOffer ? continueOffer->overridePrice : 0; }   // in gold; 0 means the usual price
    std::vector<std::string> GetBoosterNames() const;
    void AddAnalyticsData(AnalyticsDataDispatching::AnalyticsContinueData& data) const;

    void AddBoosters(Zuzivaz::GameModel& model);   // adds the boosters to the board, and ends the offer
    void EndOffer() { continueOffer.reset(); }              // call it when the level ends, or goes on without a shuffle

private:
    OOMWithExtraBooster currentConfig;
    std::optional<OOMWithExtraBooster::Settings> continueOffer;   // empty if the shuffle adds no boosters
};

}  // namespace Corvex
