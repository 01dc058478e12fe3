#pragma once

#include <optional>
#include <string>

#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex::Zuzivaz {

// What the screens of the weekly tournament behind the last city have in common.
class EOCTournament {
public:
    using RankData = TournamentData::LeagueDefinition::RankData;

    static TournamentHandler& Get();
    static bool IsCurrent();   // the ranks that are asked for belong to the tournament that the calendar has now
    static std::string DescribeTimeLeft();
    static std::string DescribeScore(int score);

    static const RankData* FindBand(int rank);                     // from 0; none: nothing is known of it
    static float GetDifficulty();                                  // of the player's levels: the higher his rank, the harder
    static std::optional<Bundle> GetReward(const RankData* band);  // none where it isn't told beforehand
};

// One of its popups.
class PopupEOC : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::EOC; }
};

}  // namespace Corvex::Zuzivaz
