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

// Runs when the game starts. Remembers how long the player was away, because they get a gift after a long absence.
Engine::Routine WelcomeWagonManager::Start() {
    TimeLogger::Log("WelcomeWagonManager.Load Start");
    const double sinceLastSession = GetPlayer().GetSecondsSinceLastShutdown();
    // Both values tell when the player last left the game. But if they have switched to another app while the game was loading, the
    // second one only counts from then, and is too short. So the longer one is right.
    const double sinceLastUse = GetPlayer().GetSettings().GetSecondsSinceSessionStop();
    NoteReturn(std::max(sinceLastSession, sinceLastUse));
    co_await Engine::NextFrame{};
    TimeLogger::Log("WelcomeWagonManager.Load End");
}

Engine::Routine WelcomeWagonManager::LateStart() { co_return; }

void WelcomeWagonManager::OnFocus(bool hasFocus) {
    if (hasFocus && GetPlayer().IsInitialized()) NoteReturn(GetPlayer().GetSettings().GetSecondsSinceSessionStop());
}

// Players get a gift after a long absence. Called when the player returns to the game after `absence` seconds. Remembers the
// longest absence since their last gift.
void WelcomeWagonManager::NoteReturn(double absence) {
    const bool isLongest = absence > measuredAbsence;
    const bool wasClockWrong = WasClockAhead();   // if so, measuredAbsence is wrong, and even a shorter absence replaces it
    if (!isLongest && !wasClockWrong) return;
    measuredAbsence = absence;
    returnedAt = Engine::Clock::GetUtc();
    // Also remembers how many levels the player has played, to find out later whether they have played since their return. If they
    // are in a level now, it counts as played after the return.
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    roundsAtReturn = GetPlayer().GetRoundInSession() - (isInLevel ? 1 : 0);
}

// Whether the device's clock was more than a day ahead when the player returned. The length of the
// absence is unknown in this case.
bool WelcomeWagonManager::WasClockAhead() const { return returnedAt > Engine::Clock::GetUtc() + std::chrono::days(1); }

// Returns how many seconds have passed since the player's last win before they returned to the game. Wins on their other devices
// count, too.
double WelcomeWagonManager::GetSecondsSinceWinBeforeReturn() const {
    Engine::UtcTime ignoreWinsAfter = Engine::Clock::GetUtc();
    const bool hasPlayedSinceReturn = GetPlayer().GetRoundInSession() > roundsAtReturn;
    // Only the day of each win is saved. So it isn't known which wins on the day of the return came after it. Ignore them all.
    if (hasPlayedSinceReturn) ignoreWinsAfter = std::chrono::floor<std::chrono::days>(returnedAt);
    const double days = GetPlayer().GetSettings().GetSegmentation().GetDaysSinceLastWin(ignoreWinsAfter);
    return days * 24 * 3600;
}

// Players get a gift when they return after a long absence. Returns how long they were away, in seconds.
double WelcomeWagonManager::GetAbsence() const {
    // The player may have used another device during measuredAbsence. So they were away at most since their last win on any device.
    // Wins after their return don't count.
    const double absence = std::min(measuredAbsence, GetSecondsSinceWinBeforeReturn());
    // An absence before the last gift doesn't count for the next one.
    const auto& lastGift = GetPlayer().GetSettings().GetWelcomeWagonTriggeredAt();
    const double sinceGift = lastGift.GetSecondsSince();   // negative if the device's clock was wrong
    const bool isGiftDateKnown = lastGift.IsModified() && sinceGift >= 0;
    return isGiftDateKnown ? std::min(absence, sinceGift) : absence;
}

// Returns true if the player has returned after an absence that is long enough for a gift.
bool WelcomeWagonManager::WasAwayLongEnough(const WelcomeWagon& wagon) const {
    if (WasClockAhead()) return false;   // the length of the absence is unknown
    const int minAbsence = wagon.GetCooldownSeconds(/*index=*/0).value_or(0);   // configured as the event's cooldown
    return GetAbsence() >= minAbsence;
}

// --- The gift

// Called when the player is on the map. If they have returned after a long absence, they get a gift ("welcome wagon"), and easier
// levels for a few days. Testers set `ignoreCooldown` to get the gift without an absence.
CommandEnumerator WelcomeWagonManager::TryTriggerWelcomeWagon(bool ignoreCooldown) {
    const auto wagon = GetConfig();
    if (!wagon) co_return;   // the calendar contains no such gift for this player
    if (!ignoreCooldown && !WasAwayLongEnough(*wagon)) co_return;

    // The player may have played on another device. So get their latest progress from the backend, and check the absence again.
    const auto syncResult = std::make_shared<CloudSync::Result>(CloudSync::Result::Error);
    co_yield Sync(syncResult);
    const bool isSyncUnfinished = *syncResult == CloudSync::Result::Pending || *syncResult == CloudSync::Result::AlreadySyncing;
    if (isSyncUnfinished) co_return;   // for example, the player has to choose between the progress of two devices
    if (!ignoreCooldown && !WasAwayLongEnough(*wagon)) co_return;
    if (!ignoreCooldown && !IsDateConfirmedByBackend()) co_return;   // the player may have changed the device's clock

    auto present = GetConfiguration().GetBundleById(wagon->bundleId);
    Assertions::Assert::IsTrue(present.has_value(), "the welcome wagon's bundle '" + wagon->bundleId + "' doesn't exist");
    if (!present) co_return;
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::WelcomeWagon, ItemReceivedReasonGroup::WelcomeWagon}, *present);
    measuredAbsence = 0;   // the player only gets the next gift after another long absence
    StartEasierLevels(*wagon);

    Zuzivaz::PopupWelcomeWagonData data;
    data.welcomeBackReward = *present;
    data.giftType = GiftType::Challenge1;   // how the box looks
    co_yield Popup::PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupWelcomeWagon>(data);
}

// --- Easier levels

// Makes levels easier for some days, because the player has returned after a long absence.
void WelcomeWagonManager::StartEasierLevels(const WelcomeWagon& wagon) {
    UserSettings& settings = GetPlayer().GetSettings();
    settings.GetWelcomeWagonTriggeredAt().SetDate(Engine::Clock::GetUtc());
    settings.GetWelcomeWagonActiveUntil().SetValue(Engine::Clock::GetUnixMilliseconds() + wagon.end.durationInMs.value_or(0));
    settings.GetWelcomeWagonWinChance().SetValue(wagon.winChanceGain);
}

// Returns when levels stop being easier. Older versions of the game have only saved when that began. In this case, saves the end.
const SettingTimestamp& WelcomeWagonManager::GetOrCreateEnd() const {
    const auto& start = GetPlayer().GetSettings().GetWelcomeWagonTriggeredAt();
    auto& end = GetPlayer().GetSettings().GetWelcomeWagonActiveUntil();
    const bool isEndMissing = start.IsModified() && !end.IsModified();
    const auto wagon = isEndMissing ? GetConfig() : nullptr;
    if (wagon) end.SetValue(start.GetValue() + wagon->end.durationInMs.value_or(0));
    return end;
}

// When the player returns after a long absence, levels are easier for a few days. Returns true during these days.
bool WelcomeWagonManager::IsActive() const {
    const auto& start = GetPlayer().GetSettings().GetWelcomeWagonTriggeredAt();
    const auto& end = GetOrCreateEnd();
    const bool hadLongAbsence = end.IsModified();   // the end of these days was saved
    if (!hadLongAbsence) return false;
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    return start.GetValue() < now && now < end.GetValue();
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
