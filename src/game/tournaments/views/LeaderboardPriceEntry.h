#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/liveops/TournamentData.h"

namespace Corvex::Zuzivaz {

// A range of ranks in a tournament, with the gold that they earn.
class LeaderboardPriceEntry : public Engine::Component {
public:
    using RankData = TournamentData::LeagueDefinition::RankData;

    void UpdateWithData(const RankData& entry, bool isOwn);   // isOwn is true if the player is in this range

    void Describe(Engine::Fields& fields) override;

private:
    static std::string DescribeRanks(const Range& range);

    Engine::Handle<Engine::Text> rankText, rewardText;
    Engine::Handle<Engine::Image> rewardMarker;
};

}  // namespace Corvex::Zuzivaz
