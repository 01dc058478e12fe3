#include "game/reports/Snapshots.h"

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/events/EventManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/BuildInfo.h"
#include "game/logins/FBHandler.h"
#include "game/reports/VantorAnalyticsHelper.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Engine::Clock;

// Calls `fill`. If `fill` throws, `data` keeps what was already filled in, and also gets the error message.
template <class Data, class F>
void Fill(Data& data, const char* name, const F& fill) {
    try {
        fill();
    } catch (const std::exception& error) {
        Engine::Log::Error("Failed to fill {}.", name);
        Engine::Log::WriteException(std::current_exception());
        data.SetFailedToFill(true).SetExceptionMessage(error.what());
    }
}

// Adds the amount and the value in gold of each kind of goods that the player owns, and the number of all souvenirs together.
void FillInventory(AnalyticsPlayerInventoryData& data, UserDataBehaviour& userData) {
    int totalValue = 0, souvenirCount = 0;
    for (auto& item : VantorAnalyticsHelper::GetAllItemAnalyticsData(VantorAnalyticsHelper::GoodItems)) {
        const std::string key = "player.inventory." + item.key;
        data.GetDataDict()[key] = item.amount;
        data.GetDataDict()[key + "Value"] = item.goldValue;
        totalValue += item.goldValue;
    }
    for (auto& item : VantorAnalyticsHelper::GetAllItemAnalyticsData(VantorAnalyticsHelper::Collectables)) {
        souvenirCount += item.amount;
    }
    data.SetTotalValue(totalValue)
        .SetTotalSouvenirs(souvenirCount)
        .SetUnlimitedHeartSecondsLeft(userData.GetConsumables().GetUnlimitedHeartsSecondsLeft());
}

// Adds how far the player has come, and whether they have the gift for players who return after a long absence ("welcome wagon").
// Leaves out values that the player doesn't have yet.
void FillProgress(AnalyticsPlayerProgressData& data, UserDataBehaviour& userData) {
    UserProgress& progress = userData.GetProgress();
    UserSettings& settings = userData.GetSettings();
    data.SetLevelIndex(progress.GetCurrentLevelIndex()).SetMaxEngagedLevelIndex(progress.GetMaxEngagedLevel());
    auto& endOfContent = progress.GetEOCWorld().GetEOCLevelIndex();
    if (endOfContent.IsModified()) data.SetEOCLevelIndex(endOfContent.GetValue());
    data.SetGoldenStars(progress.GetStarCount())
        .SetLuckyStreakLevel(progress.GetEvent<LuckyStreakSetting>().GetLuckyStreakLevel())
        .SetWelcomeWagonActive(DataFramework::Get<WelcomeWagonManager>()->IsActive());
    auto& until = settings.GetWelcomeWagonActiveUntil();
    auto& since = settings.GetWelcomeWagonTriggeredAt();
    if (until.IsModified()) data.SetWelcomeWagonActiveUntil(until.GetValue());
    if (since.IsModified()) data.SetWelcomeWagonTriggeredAt(since.GetValue());
}

// Adds the main tournament, with short keys such as "player.progress.tournamentScore".
void FillMainTournament(AnalyticsPlayerProgressData& data, UserProgress& progress, TournamentTypes type,
                        const TournamentHandler& tournament) {
    const int id = tournament.GetConfiguredId();
    data.SetTournamentId(id)
        .SetTournamentType(Engine::ToName(type))
        .SetTournamentScore(progress.GetTournamentScore(type, id, /*fromCache=*/true))   // as saved on this device
        .SetTournamentRank(tournament.GetOwnRank());
}

// Adds a tournament with its league, and the player's rank and score if they have any.
//
// The tournament of the Lantern Festival (UserEOC) has a key of its own. All other types share a key, because only one of them runs
// at a time.
void FillTournament(AnalyticsPlayerProgressData& data, TournamentTypes type, const TournamentHandler& tournament) {
    const std::string key = type == TournamentTypes::UserEOC ? "player.progress.UserEOC" : "player.progress.UserLeagues";
    auto& entries = data.GetDataDict();
    entries[key + ".type"] = static_cast<int>(type);
    entries[key + ".name"] = Engine::ToName(type);
    entries[key + ".id"] = tournament.GetConfiguredId();
    entries[key + ".league"] = static_cast<int>(tournament.GetLeague());
    entries[key + ".division"] = tournament.GetDivision();   // the group of players in the league that compete with each other
    if (const auto rank = tournament.GetOwnRank()) entries[key + ".rank"] = *rank;
    if (const auto score = tournament.GetOwnScore()) entries[key + ".score"] = *score;
}

// Adds the tournaments in which the player can take part now. One of them can belong to the Lantern Festival. The other one is the
// main tournament. It is added twice, because analytics also expects it with shorter keys.
void FillTournaments(AnalyticsPlayerProgressData& data, UserDataBehaviour& userData) {
    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    for (auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) {
        const TournamentHandler& tournament = tournaments->GetTournament(type);
        if (!tournament.CanParticipate()) continue;
        if (userData.IsInitialized()) {   // the shorter keys also report the player's saved score
            const bool isMainTournament = &tournament == tournaments->GetActiveTournament(SharedLeagueTypes::UserLeagues);
            if (isMainTournament) FillMainTournament(data, userData.GetProgress(), type, tournament);
        }
        FillTournament(data, type, tournament);
    }
}

// Calls a setter of `data`, such as SetFacebookId(), if there is a text for it.
void SetIfNotEmpty(AnalyticsPlayerOtherData& data, auto set, const std::string& text) {
    if (!text.empty()) (data.*set)(text);
}

// Returns the phone's time zone, for example "+02:00".
std::string GetTimeZone() {
    const auto offset = Clock::GetLocalOffset(Clock::GetUtc());
    const char sign = offset < offset.zero() ? '-' : '+';
    const auto minutes = std::chrono::abs(offset).count();
    return fmt::format("{}{:02}:{:02}", sign, minutes / 60, minutes % 60);
}

// When the game reports something to analytics, it adds facts about the player. This function adds those about their phone and
// their version of the game, and the player's ids at services such as Facebook. Facts that aren't known are left out.
void FillOther(AnalyticsPlayerOtherData& data) {
    using Data = AnalyticsPlayerOtherData;
    data.SetCurrentTimezone(GetTimeZone())
        .SetLocalTimestamp(GetLocalTimestamp())
        .SetStore(Engine::ToName(AWSCognitoLambda::GetStoreType()))
        .SetDeviceInfo(Engine::Platform::GetDeviceModel())
        .SetEventApplicationVersion(DataFramework::GetAppVersion());
    if (BuildInfo::HasCloudBuildInfo()) SetIfNotEmpty(data, &Data::SetGitShaHash<>, BuildInfo::GetCloudBuildInfo());
    SetIfNotEmpty(data, &Data::SetFacebookId<>, DataFramework::Get<FBHandler>()->GetUserId());
    const auto& games = IGamesService::instance;
    if (games && games->IsSignedIn()) SetIfNotEmpty(data, &Data::SetSocialId<>, games->GetUserId());
    SetIfNotEmpty(data, &Data::SetAdvertizingId<>, AnalyticsDataDispatcher::adId.value_or(""));
    SetIfNotEmpty(data, &Data::SetORBIX<>, Vantor::OrbixSdk::OrbixService::GetService().GetOrbix());
    const auto config = DataFramework::Get<GameConfigBehaviour>();
    if (const auto* document = config->GetGameConfiguration()) {
        SetIfNotEmpty(data, &Data::SetLinkedCognitoId<>, document->myLinkedCognitoId);
        data.SetCurrentTier(document->ui.shopPopup.tier);   // the highest price that the player has ever paid
    }
    SetIfNotEmpty(data, &Data::SetExperiments<>, config->GetExperimentConfiguration().GetExperimentsAnalyticsString());
}

// Describes a small task ("micro event") for analytics, for example to win 5 levels. "goalTarget" is the 5, and "goalCurrent" is
// how many levels the player has already won for it.
std::map<std::string, std::string> DescribeTask(const MicroEvent& task, const MicroEventSetting& progress) {
    const MicroEvent::GoalConfig& goal = *task.goal;
    // Some tasks can be repeated. Analytics expects -1 if there is no limit, and also if the task can't be repeated at all.
    const bool hasLimitedRepeats = goal.repeatCount >= 1;
    const int finishedRepeats = hasLimitedRepeats ? goal.repeatCount - progress.GetRepeatsLeft() : -1;
    return {{"id", task.id},
            {"impressionId", progress.GetImpressionId().GetValue()},   // identifies this run of the task
            {"variantId", std::to_string(task.variantId)},
            {"goalTarget", std::to_string(progress.GetTarget())},   // saved when the player started the task
            {"goalCurrent", std::to_string(progress.GetProgressToTarget())},
            {"goalType", goal.goal ? Engine::ToName(*goal.goal) : ""},
            {"goalRepeatTarget", AnalyticsValue(goal.target).ToText()},   // as configured now, for the next start of the task
            {"goalRepeat", std::to_string(finishedRepeats)}};
}

// The player can have small tasks ("micro events"), for example to win 5 levels. Adds the tasks that they are working on, with keys
// such as "me.[1].id" for the first one.
void FillMicroEvents(AnalyticsPlayerOtherData& data) {
    int number = 0;
    for (const auto& [event, progress] : DataFramework::Get<TriggerManager>()->GetMicroEventsManager().GetActive()) {
        const bool isTask = event->goal.has_value();   // other micro events only have an effect, such as a discount
        if (!isTask || progress->ReachedTarget()) continue;
        ++number;
        data.AddAnalyticsData(DescribeTask(*event, *progress), fmt::format("me.[{}]", number));
    }
}

// Adds what is known about the player's purchases, and since when they have been playing. A "tier" is a price, rounded up to
// whole dollars. A "piggy" is the piggy bank, which fills with gold that the player can buy.
void FillPlayer(AnalyticsPlayerOtherData& data, UserSettings& settings) {
    const SegmentationSetting& facts = settings.GetSegmentation();
    if (settings.GetClubSettings().IsInClub()) data.SetClubId(settings.GetClubSettings().GetClubId());
    data.SetMaxTier(facts.GetMaxTier())
        .SetTotalTier(facts.GetTotalTier())
        .SetLastTier(facts.GetLastTier())
        .SetAge(facts.GetDaysSinceAccountCreation())
        .SetDaysSinceLastPurchase(facts.GetDaysSinceLastPurchase())
        .SetAvgTier3(facts.GetAverageTier(3))
        .SetAvgTier5(facts.GetAverageTier(5))
        .SetAvgTier10(facts.GetAverageTier(10))
        .SetTotalPaymentCount(facts.GetTotalPaymentCount())
        .SetLastBoughtBundleId(facts.GetLastBoughtBundleId())
        .SetLastBoughtPiggyId(facts.GetLastBoughtPiggyId())
        .SetLastBoughtPiggyBundleId(facts.GetLastBoughtPiggyBundleId())
        .SetFillsSinceLastPurchasePiggy(facts.GetFillsSinceLastPurchasePiggy())
        .SetIsAdOriented(settings.GetIsAdOriented());
}

}  // namespace

std::string GetLocalTimestamp() {
    const Engine::UtcTime now = Clock::GetUtc();
    return Extension::DateTimeExtension::ToAnalyticsDateString(now + Clock::GetLocalOffset(now));
}

// When the game reports something to analytics, for example a won level, it adds facts about the player. This function collects
// these facts in three parts: what the player owns, how far they have come, and everything else.
std::shared_ptr<const PlayerSnapshots> TakePlayerSnapshots() {
    UserDataBehaviour& userData = GetPlayer();
    const auto snapshots = std::make_shared<PlayerSnapshots>();
    auto& [inventory, progress, other] = *snapshots;
    const bool isPlayerLoaded = userData.IsInitialized();   // while the game starts, some facts aren't known yet

    // Fill() catches and reports exceptions. So if there is a fault in one part, analytics still gets the others.
    if (isPlayerLoaded) Fill(inventory, "AnalyticsPlayerInventoryData", [&] { FillInventory(inventory, userData); });
    Fill(progress, "AnalyticsPlayerProgressData", [&] {
        if (isPlayerLoaded) FillProgress(progress, userData);
        FillTournaments(progress, userData);
        DataFramework::Get<EventManager>()->FillEventPlayerProgressAnalytics(progress);
    });
    Fill(other, "AnalyticsPlayerOtherData", [&] {
        FillOther(other);
        FillMicroEvents(other);
        if (isPlayerLoaded) FillPlayer(other, userData.GetSettings());
    });
    return snapshots;
}

}  // namespace Corvex::AnalyticsDataDispatching
