#pragma once

#include "game/backend/records/ClubRecords.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz::WeeklyStatsTrace {

// Log details about a club's weekly statistics, to find out why members can't reward somebody. Only active for clubs
// that are listed in the configuration value traceClubWeekly.
void LogWeeklyStats(const Clubs::PrivateClubProfile& club);
void LogRewardButton(const Clubs::ClubWeeklyStats& stats, Clubs::ClubWeeklyStatsUserType type, const UI::YieldButton& rewardButton);

}  // namespace Corvex::Zuzivaz::WeeklyStatsTrace
