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

// Logs the statistics that the server has sent, with the members who have already rewarded the top player (TP) and the top donator
// (TD). Logs a warning, to find faults on players' phones. This only happens for clubs that are listed in the configuration.
void LogWeeklyStats(const Clubs::PrivateClubProfile& club) {
    if (club.weeklyStats.empty() || !IsTraced(club.clubId)) return;
    for (std::size_t i = 0; i < club.weeklyStats.size(); ++i) {
        const ClubWeeklyStats& stats = club.weeklyStats[i];
        Engine::Log::Warning("ClubWeeklyStats{}: Timestamp:{} Expired:{} TPContributors:{} TDContributors:{}", i, stats.timestamp,
                             ToText(stats.expired), fmt::join(stats.topPlayer.contributors, ","),
                             fmt::join(stats.topDonator.contributors, ","));
    }
}

// Logs why a member's button for giving a reward is locked or not. Logs a warning, to find faults on players' phones. This only
// happens for clubs that are listed in the configuration.
void LogRewardButton(const ClubWeeklyStats& stats, ClubWeeklyStatsUserType type, const UI::YieldButton& rewardButton) {
    if (!IsTraced(GetPlayer().GetSettings().GetClubSettings().GetClubId())) return;
    const ClubWeeklyStats::TopUser& user = type == ClubWeeklyStatsUserType::topDonator ? stats.topDonator : stats.topPlayer;
    const bool hasContributed = std::ranges::any_of(user.contributors, IsMe);
    const auto& sprite = rewardButton.GetButtonEnabledSprite();
    Engine::Log::Warning(
        "ClubInitTopPlayerButton: IsYou:{} Expired:{} Timestamp{} TPType:{} TP:{} TD:{} TPContributors:{} TDContributors:{} "
        "AlreadyContributed:{} interactable:{} sprite:{}",
        ToText(IsMe(user.id)), ToText(stats.expired), stats.timestamp, Engine::ToName(type), stats.topPlayer.id,
        stats.topDonator.id, fmt::join(stats.topPlayer.contributors, ","), fmt::join(stats.topDonator.contributors, ","),
        ToText(hasContributed), ToText(rewardButton.IsInteractable()), sprite ? sprite->name : "");
}

}  // namespace Corvex::Zuzivaz::WeeklyStatsTrace
