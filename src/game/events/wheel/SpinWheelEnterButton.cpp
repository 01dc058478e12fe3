#include "game/events/wheel/SpinWheelEnterButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/backend/GameConfigLoader.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using SpinState = LuckyWheelSetting::SpinState;

REGISTER_COMPONENT(SpinWheelEnterButton)

namespace {

LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

}  // namespace

void SpinWheelEnterButton::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    LIST_FIELDS(fields, spinWheelActiveButton, spinWheelActiveButtonGolden, spinWheelIndicator, timerText);
}

void SpinWheelEnterButton::OnCreate() {
    ASSERT_PRESENT(spinWheelActiveButton, spinWheelActiveButtonGolden, spinWheelIndicator, timerText);
    const auto openWheel = [] { SpinWheel::TryToOpen(/*fromEventPage=*/false); };
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(*this, openWheel);
    GetWheel().refreshDailySpin.Add(this, &SpinWheelEnterButton::UpdateSpinState);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &SpinWheelEnterButton::UpdateSpinState);
    UpdateSpinState();
    // An animation announces each new free spin: a reward flies to the button. A free spin that the player already had isn't new.
    wasFreeSpinAnnounced = GetWheel().HasFreeTurn();
}

// Each day, the player can spin two wheels. The first one is free, but they need some stars from levels for it. Then they can pay
// to spin the golden wheel. Updates the map's button for the wheels, which shows the wheel that is next.
void SpinWheelEnterButton::UpdateSpinState() {
    const LuckyWheelSetting& wheels = GetWheel();
    const SpinState state = wheels.IsActive() ? wheels.GetSpinAvailableState() : SpinState::NoConfiguration;
    const bool hasEnoughStars = state == SpinState::Claimable;
    const bool hasSpinLeftToday = hasEnoughStars || state == SpinState::StarsNeeded;
    GetObject().SetActive(hasSpinLeftToday);

    const bool isFreeSpinUsed = wheels.GetClaimedNormalSpin();
    const bool isGoldenSpinPaid = wheels.GetPurchasedGoldenSpin();
    const bool isGoldenWheelNext = isFreeSpinUsed || isGoldenSpinPaid;
    spinWheelActiveButton->SetActive(!isGoldenWheelNext);
    spinWheelActiveButtonGolden->SetActive(isGoldenWheelNext);

    const bool canSpinForFree = hasEnoughStars && !isFreeSpinUsed;
    spinWheelIndicator->SetActive(canSpinForFree || isGoldenSpinPaid);   // a badge: the player can spin now without paying
    // An animation announces each free spin once. The player has none now, so the animation has to announce the next one.
    if (!hasEnoughStars) wasFreeSpinAnnounced = false;
}

// Lets one reward fly to the button when the player has just collected enough stars for the free spin.
int SpinWheelEnterButton::TakeNewRewardCount(const ProgressStruct&) const {
    if (!GetWheel().HasFreeTurn() || wasFreeSpinAnnounced) return 0;
    wasFreeSpinAnnounced = true;
    return 1;
}

void SpinWheelEnterButton::OnUpdate() {
    if (!GetWheel().IsActive()) return UpdateSpinState();
    const std::chrono::milliseconds left(GetWheel().GetNextDailySpinAt() - Engine::Clock::GetUnixMilliseconds());
    timerText->SetText(TimeHelper::GenerateTimeString("", left, "", /*useFullWords=*/false, /*addOne=*/true));
}

}  // namespace Corvex
