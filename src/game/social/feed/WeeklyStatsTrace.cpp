#include "game/social/feed/WeeklyStatsTrace.h"

#include <algorithm>

#include <fmt/ranges.h>

#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz::WeeklyStatsTrace {

using Clubs::ClubWeeklyStats;
using Clubs::ClubWeeklyStatsUserType;

namespace {

// The configuration lists the clubs whose weekly statistics are logged.
bool IsTraced(const std::string& clubId) {
    const auto isSet = [](const std::vector<std::string>& ids) { return !ids.empty(); };
    const auto ids = DataFramework::Get<GameConfigBehaviour>()->GetConfigValue(&ConfigurationDelta::traceClubWeekly, isSet);
    return std::ranges::find(ids, Engine::ToLower(clubId)) != ids.end();
}

const char* ToText(bool value) { return value ? "True" : "False"; }

}  // namespace

// Each week, the chat of a club shows its top player (TP) and its top donator (TD), and all others can congratulate them. This logs
// who has done that, the "contributors". It helps to find out why the buttons for it are locked on some players' phones.
void LogWeeklyStats(const Clubs::PrivateClubProfile& club) {
    if (club.weeklyStats.empty() || !IsTraced(club.clubId)) return;   // the configuration lists the clubs that write this log
    for (std::size_t i = 0; i < club.weeklyStats.size(); ++i) {
        const ClubWeeklyStats& stats = club.weeklyStats[i];
        Engine::Log::Warning("ClubWeeklyStats{}: Timestamp:{} Expired:{} TPContributors:{} TDContributors:{}", i, stats.timestamp,
                             ToText(stats.expired), fmt::join(stats.topPlayer.contributors, ","),
                             fmt::join(stats.topDonator.contributors, ","));
    }
}

// Each week, the chat of a club shows its top player (TP) and its top donator (TD), with buttons that congratulate them. This logs
// everything that can lock such a button. `type` says whose button it is. The "contributors" are all who have already used it.
void LogRewardButton(const ClubWeeklyStats& stats, ClubWeeklyStatsUserType type, const UI::YieldButton& rewardButton) {
    const std::string clubId = GetPlayer().GetSettings().GetClubSettings().GetClubId();
    if (!IsTraced(clubId)) return;   // the configuration lists the clubs that write this log
    const ClubWeeklyStats::TopUser& bestMember = type == ClubWeeklyStatsUserType::topDonator ? stats.topDonator : stats.topPlayer;
    const bool hasContributed = std::ranges::any_of(bestMember.contributors, IsMe);
    const auto& sprite = rewardButton.GetButtonEnabledSprite();
    Engine::Log::Warning(
        "ClubInitTopPlayerButton: IsYou:{} Expired:{} Timestamp{} TPType:{} TP:{} TD:{} TPContributors:{} TDContributors:{} "
        "AlreadyContributed:{} interactable:{} sprite:{}",
        ToText(IsMe(bestMember.id)), ToText(stats.expired), stats.timestamp, Engine::ToName(type), stats.topPlayer.id,
        stats.topDonator.id, fmt::join(stats.topPlayer.contributors, ","), fmt::join(stats.topDonator.contributors, ","),
        ToText(hasContributed), ToText(rewardButton.IsInteractable()), sprite ? sprite->name : "");
}

}  // namespace Corvex::Zuzivaz::WeeklyStatsTrace
