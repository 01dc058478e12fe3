#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/liveops/TournamentData.h"

namespace Corvex::Zuzivaz {

// Some ranks of a tournament, and the gold that they earn.
class LeaderboardPriceEntry : public Engine::Component {
public:
    using RankData = TournamentData::LeagueDefinition::RankData;

    void UpdateWithData(const RankData& entry, int ownRank);   // from 0; -1: none

    void Describe(Engine::Fields& fields) override;

private:
    static std::string DescribeRanks(const Range& range);

    Engine::Handle<Engine::Text> rankText, rewardText;
    Engine::Handle<Engine::Image> rewardMarker;   // where the player is
};

}  // namespace Corvex::Zuzivaz
