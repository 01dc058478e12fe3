#include "game/events/WelcomeWagonManager.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/KnownDate.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/events/week/PopupWelcomeWagon.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using CommandLibrary::CommandEnumerator;
using Engine::Clock;

REGISTER_COMPONENT(WelcomeWagonManager)

std::shared_ptr<const WelcomeWagon> WelcomeWagonManager::GetConfig() const {
    return std::dynamic_pointer_cast<const WelcomeWagon>(
        DataFramework::Get<EventManager>()->GetFittingConfiguration(CorvexEvent::EventTypes::WelcomeWagon));
}

// Runs when the game starts. Remembers when the player last played, because they get a gift after a long absence.
Engine::Routine WelcomeWagonManager::Start() {
    TimeLogger::Log("WelcomeWagonManager.Load Start");
    const std::chrono::duration<double> absence(GetPlayer().GetSecondsSinceLastShutdown());
    lastVisit = Clock::GetUtc() - std::chrono::duration_cast<Engine::UtcTime::duration>(absence);
    co_await Engine::NextFrame{};
    TimeLogger::Log("WelcomeWagonManager.Load End");
}

Engine::Routine WelcomeWagonManager::LateStart() { co_return; }

// --- The gift

// Called when the player is on the map. If they have returned after a long absence, they get a gift ("welcome wagon"), and easier
// levels for a few days. Testers set `ignoreCooldown` to get the gift without an absence.
CommandEnumerator WelcomeWagonManager::TryTriggerWelcomeWagon(bool ignoreCooldown) {
    const auto wagon = GetConfig();
    if (!wagon) co_return;   // the calendar contains no such gift for this player
    if (!ignoreCooldown) {
        // Without the correct date, players could get one gift after another by changing the device's clock.
        if (!Engine::KnownDate::IsThere()) co_return;
        const std::chrono::seconds minAbsence(wagon->GetCooldownSeconds(/*index=*/0).value_or(0));
        const bool wasLongAway = Clock::GetUtc() - lastVisit >= minAbsence;
        if (wasLongAway) {
            co_yield GetPlayer().GetCloudSync().LearnOfOtherDevices();
            if (GetPlayer().GetCloudSync().MustPlayerChoose()) co_return;   // they get the gift afterwards
        }
        lastVisit = Clock::GetUtc();
        if (!wasLongAway) co_return;
    }

    auto present = GetConfiguration().GetBundleById(wagon->bundleId);
    Assertions::Assert::IsTrue(present.has_value(), "the welcome wagon's bundle '" + wagon->bundleId + "' doesn't exist");
    if (!present) co_return;
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::WelcomeWagon, ItemReceivedReasonGroup::WelcomeWagon}, *present);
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
    settings.GetWelcomeWagonTriggeredAt().SetDate(Clock::GetUtc());
    settings.GetWelcomeWagonActiveUntil().SetValue(Clock::GetUnixMilliseconds() + wagon.end.durationInMs.value_or(0));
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
    const std::int64_t now = Clock::GetUnixMilliseconds();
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
