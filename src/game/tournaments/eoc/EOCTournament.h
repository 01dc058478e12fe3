#pragma once

#include <optional>
#include <string>

#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex::Zuzivaz {

// Functions for the screens of the weekly end-of-content tournament.
class EOCTournament {
public:
    using RankData = TournamentData::LeagueDefinition::RankData;

    static TournamentHandler& Get();
    // True if the displayed ranking belongs to the current tournament, and not to an earlier one.
    static bool IsCurrent();
    static std::string DescribeTimeLeft();
    static std::string DescribeScore(int score);

    static const RankData* FindBand(int rank);                     // `rank` starts at 0; returns null if the rank isn't configured
    static float GetDifficulty();   // difficulty of the player's levels; better ranks get harder levels
    static std::optional<Bundle> GetReward(const RankData* band);  // empty if the reward is kept secret
};

// Base class of the popups about the weekly end-of-content tournament.
class PopupEOC : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::EOC; }
};

}  // namespace Corvex::Zuzivaz
