#include "game/events/WelcomeWagonManager.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/KnownDate.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/events/week/PopupWelcomeWagon.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(WelcomeWagonManager)

namespace {

constexpr int syncTimeout = 300;   // frames

// Whether the backend has told us the date since the device was switched on. Without that date, players could get one gift after
// another by changing the device's clock.
bool IsDateConfirmedByBackend() {
    return DataFramework::Get<AWSCognitoLambda>()->HasSeenServer() || Engine::KnownDate::IsThere();
}

// Syncs the player's progress, because they may have played on another device during the absence. If the result is Pending, the
// player first has to choose between two versions of their progress.
CommandLibrary::CommandDelegate Sync(std::shared_ptr<CloudSync::Result> result) {
    return Commands::WaitForCall([result](Commands::Done done) {
        const auto onSynced = [=](CloudSync::Result syncResult) {
            *result = syncResult;
            done();
        };
        GetPlayer().GetCloudSync().SyncProgress(onSynced, /*force=*/true);
    }, syncTimeout);
}

}  // namespace

std::shared_ptr<const WelcomeWagon> WelcomeWagonManager::GetConfig() const {
    return std::dynamic_pointer_cast<const WelcomeWagon>(
        DataFramework::Get<EventManager>()->GetFittingConfiguration(CorvexEvent::EventTypes::WelcomeWagon));
}

// --- Absence

// Runs when the game starts. Remembers how long the player was away.
Engine::Routine WelcomeWagonManager::Start() {
    TimeLogger::Log("WelcomeWagonManager.Load Start");
    const double absenceWhenLoaded = GetPlayer().GetSecondsSinceLastShutdown();   // measured when the player's state was loaded
    // If the player has switched to another app while the game was loading, absenceNow only counts from that moment.
    const double absenceNow = GetPlayer().GetSettings().GetSecondsSinceSessionStop();
    NoteReturn(std::max(absenceWhenLoaded, absenceNow));
    co_await Engine::NextFrame{};
    TimeLogger::Log("WelcomeWagonManager.Load End");
}

Engine::Routine WelcomeWagonManager::LateStart() { co_return; }

void WelcomeWagonManager::OnFocus(bool hasFocus) {
    if (hasFocus && GetPlayer().IsInitialized()) NoteReturn(GetPlayer().GetSettings().GetSecondsSinceSessionStop());
}

// Called when the player returns to the game after `absence` seconds. Remembers the longest absence since their last gift. If the
// remembered absence was measured with a wrong clock, the new one replaces it, even if it is shorter.
void WelcomeWagonManager::NoteReturn(double absence) {
    const bool wasMeasuredWrongly = WasClockAhead();
    if (absence <= measuredAbsence && !wasMeasuredWrongly) return;
    measuredAbsence = absence;
    returnedAt = Engine::Clock::GetUtc();
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    const int currentRound = isInLevel ? 1 : 0;   // counts as played after the return, because the player may still win it
    roundsAtReturn = GetPlayer().GetRoundInSession() - currentRound;   // later tells whether the player has played since then
}

// Whether the device's clock was more than a day ahead when the player returned. The length of the
// absence is unknown in this case.
bool WelcomeWagonManager::WasClockAhead() const { return returnedAt > Engine::Clock::GetUtc() + std::chrono::days(1); }

// Returns how many seconds ago the player won a level, on any device. Levels that they have won since they returned to the game
// don't count. Only the day of each win is saved. So after the player has played again, all wins on the day of their return are
// ignored.
double WelcomeWagonManager::GetSecondsSinceWinBeforeReturn() const {
    const SegmentationSetting& wins = GetPlayer().GetSettings().GetSegmentation();
    const bool hasPlayedSinceReturn = GetPlayer().GetRoundInSession() > roundsAtReturn;
    const Engine::UtcTime startOfReturnDay = std::chrono::floor<std::chrono::days>(returnedAt);
    const double days = wins.GetDaysSinceLastWin(/*ignoreAfter=*/hasPlayedSinceReturn ? startOfReturnDay : Engine::Clock::GetUtc());
    return days * 24 * 3600;
}

// Returns how long the player was away, in seconds. The measured absence is too long if they have played on another device, or if
// the game was killed before it could save the end of the session. So this returns at most the time since their last win, or since
// their last gift.
double WelcomeWagonManager::GetAbsence() const {
    const double absence = std::min(measuredAbsence, GetSecondsSinceWinBeforeReturn());

    const auto& lastGift = GetPlayer().GetSettings().GetWelcomeWagonTriggeredAt();
    const double sinceGift = lastGift.GetSecondsSince();   // negative if the device's clock was wrong
    const bool isGiftDateKnown = lastGift.IsModified() && sinceGift >= 0;
    return isGiftDateKnown ? std::min(absence, sinceGift) : absence;
}

// --- The gift

// Gives players who return after a long absence a gift on the map, and easier levels for a few days. Only testers set
// ignoreCooldown, to get the gift without an absence.
CommandEnumerator WelcomeWagonManager::TryTriggerWelcomeWagon(bool ignoreCooldown) {
    const auto wagon = GetConfig();
    const auto wasAwayLongEnough = [&] {
        const int minAbsence = wagon->GetCooldownSeconds(/*index=*/0).value_or(0);   // configured as the wagon's cooldown
        return ignoreCooldown || (!WasClockAhead() && GetAbsence() >= minAbsence);
    };
    if (!wagon || !wasAwayLongEnough()) co_return;
    const auto syncResult = std::make_shared<CloudSync::Result>(CloudSync::Result::Error);
    co_yield Sync(syncResult);
    // If the backend has different progress, the player may still have to choose between the two. Until then, it isn't known when
    // they have last played.
    const bool isChoiceOpen = *syncResult == CloudSync::Result::Pending || *syncResult == CloudSync::Result::AlreadySyncing;
    if (isChoiceOpen) co_return;
    if (!wasAwayLongEnough()) co_return;   // the sync has shown that the player has played on another device
    if (!ignoreCooldown && !IsDateConfirmedByBackend()) co_return;   // the player may have changed the device's clock
    auto present = GetConfiguration().GetBundleById(wagon->bundleId);
    Assertions::Assert::IsTrue(present.has_value(), "the welcome wagon's bundle '" + wagon->bundleId + "' doesn't exist");
    if (!present) co_return;

    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::WelcomeWagon, ItemReceivedReasonGroup::WelcomeWagon}, *present);
    measuredAbsence = 0;   // the player only gets the next gift after another long absence
    UserSettings& settings = GetPlayer().GetSettings();
    settings.GetWelcomeWagonTriggeredAt().SetDate(Engine::Clock::GetUtc());
    settings.GetWelcomeWagonActiveUntil().SetValue(Engine::Clock::GetUnixMilliseconds() + wagon->end.durationInMs.value_or(0));
    settings.GetWelcomeWagonWinChance().SetValue(wagon->winChanceGain);

    Zuzivaz::PopupWelcomeWagonData data;
    data.welcomeBackReward = *present;
    data.giftType = GiftType::Challenge1;   // how the box looks
    co_yield Popup::PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupWelcomeWagon>(data);
}

// --- Easier levels

// Returns when levels stop being easier. Older versions of the game have only saved when that began. In this case, saves the end.
const SettingTimestamp& WelcomeWagonManager::GetOrCreateEnd() const {
    const auto& start = GetPlayer().GetSettings().GetWelcomeWagonTriggeredAt();
    auto& end = GetPlayer().GetSettings().GetWelcomeWagonActiveUntil();
    const bool isEndMissing = start.IsModified() && !end.IsModified();
    const auto wagon = isEndMissing ? GetConfig() : nullptr;
    if (wagon) end.SetValue(start.GetValue() + wagon->end.durationInMs.value_or(0));
    return end;
}

// After a long absence, levels are easier for a few days. Returns true during these days.
bool WelcomeWagonManager::IsActive() const {
    const auto& start = GetPlayer().GetSettings().GetWelcomeWagonTriggeredAt();
    const auto& end = GetOrCreateEnd();
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const bool hasEverStarted = end.IsModified();
    return hasEverStarted && start.GetValue() < now && now < end.GetValue();
}

// After a long absence, levels are easier for a few days. During this time, the additional chance falls steadily to 0.
float WelcomeWagonManager::GetAdditionalWinChance() const {
    if (!IsActive()) return 0;
    UserSettings& settings = GetPlayer().GetSettings();
    const double secondsPassed = settings.GetWelcomeWagonTriggeredAt().GetSecondsSince();
    const double secondsLeft = -settings.GetWelcomeWagonActiveUntil().GetSecondsSince();
    const float passedShare = static_cast<float>(secondsPassed / (secondsPassed + secondsLeft));
    return std::clamp(settings.GetWelcomeWagonWinChance().GetValue() * (1 - passedShare), 0.0f, 1.0f);
}

}  // namespace Corvex
