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
    AUTHORED(fields, spinWheelActiveButton, spinWheelActiveButtonGolden, spinWheelIndicator, timerText);
}

void SpinWheelEnterButton::OnCreate() {
    ASSERT_PRESENT(spinWheelActiveButton, spinWheelActiveButtonGolden, spinWheelIndicator, timerText);
    const auto openWheel = [] { SpinWheel::TryToOpen(/*fromEventPage=*/false); };
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(*this, openWheel);
    GetWheel().refreshDailySpin.Add(this, &SpinWheelEnterButton::UpdateSpinState);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &SpinWheelEnterButton::UpdateSpinState);
    UpdateSpinState();
    // A reward only flies to the button when the player earns a free spin, not for one that they already had.
    wasFreeSpinAnnounced = GetWheel().HasFreeTurn();
}

// Shows the free wheel on the button, or the golden wheel if the player has used the free spin or paid for a golden one. The button
// is hidden if they have used both today.
void SpinWheelEnterButton::UpdateSpinState() {
    const bool isActive = GetWheel().IsActive();
    const SpinState state = isActive ? GetWheel().GetSpinAvailableState() : SpinState::NoConfiguration;
    GetObject().SetActive(state == SpinState::StarsNeeded || state == SpinState::Claimable);
    const bool isGoldenSpinPaid = GetWheel().GetPurchasedGoldenSpin(), isFreeSpinUsed = GetWheel().GetClaimedNormalSpin();
    const bool showsGoldenWheel = isGoldenSpinPaid || isFreeSpinUsed;
    spinWheelActiveButton->SetActive(!showsGoldenWheel);
    spinWheelActiveButtonGolden->SetActive(showsGoldenWheel);
    const bool hasEnoughStars = state == SpinState::Claimable;
    const bool canSpinForFree = hasEnoughStars && !isFreeSpinUsed;
    spinWheelIndicator->SetActive(isGoldenSpinPaid || canSpinForFree);   // a badge: the player can spin without paying now
    if (!hasEnoughStars) wasFreeSpinAnnounced = false;   // the next free spin will be a new one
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
