#pragma once

#include "game/backend/records/ClubRecords.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz::WeeklyStatsTrace {

// Tells the log what the weekly posts of a club are made of, if an experiment names that club: so it can be found out why
// its members couldn't reward somebody.
void TracePosts(const Clubs::PrivateClubProfile& club);
void TraceReward(const Clubs::ClubWeeklyStats& stats, Clubs::ClubWeeklyStatsUserType type, const UI::YieldButton& rewardButton);

}  // namespace Corvex::Zuzivaz::WeeklyStatsTrace
