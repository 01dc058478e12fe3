#include "game/menu/EventBlockSpin.h"

#include <limits>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/events/EventManager.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using SpinState = LuckyWheelSetting::SpinState;

REGISTER_COMPONENT(EventBlockSpin)

namespace {

LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

}  // namespace

void EventBlockSpin::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, spinButton, playButton, lockedRenderer, starImage, starText, description);
}

// This is the part of the events page about the wheel, at which players can win something each day. To spin it, they need some
// stars from levels.
void EventBlockSpin::OnCreate() {
    ASSERT_PRESENT(spinButton, playButton, lockedRenderer, starImage, starText, description);
    // Players see `spinButton` if they have enough stars, and `playButton` if they need more. TryToOpen() opens the wheel, or says
    // how many stars are missing.
    for (const auto& button : {spinButton, playButton}) {
        button->clicked.Add(*this, [] { SpinWheel::TryToOpen(/*fromEventPage=*/true); });
    }
    // The wheel only works with the server. Refresh() removes the lock from the wheel when the server answers for the first time.
    DataFramework::Get<AWSCognitoLambda>()->serverSeen.Add(this, &EventBlockSpin::Refresh);
}

bool EventBlockSpin::IsReached() const {
    return GetWheel().IsActive() && !GetWheel().GetClaimedNormalSpin() &&
           GetWheel().GetSpinAvailableState() != SpinState::NoConfiguration;
}

int EventBlockSpin::GetFirstLevel() const {
    const auto wheel = DataFramework::Get<EventManager>()->GetEvent<LuckyWheel>([](const LuckyWheel&) { return true; });
    return wheel ? wheel->GetMinLevel() + 1 : std::numeric_limits<int>::max();
}

int EventBlockSpin::GetClaimableCount() const { return IsReached() && GetWheel().IsClaimable(); }

// Shows how many stars the player has collected for the daily wheel, and whether these are enough to turn it.
void EventBlockSpin::Refresh() {
    const bool canSpin = GetWheel().IsClaimable();
    const bool hasServerAnswered = DataFramework::Get<AWSCognitoLambda>()->HasFinishedGetConfiguration();
    lockedRenderer->SetActive(!hasServerAnswered);
    starImage->SetActive(canSpin);   // a full star, which covers an empty one
    spinButton->GetObject().SetActive(canSpin);
    playButton->GetObject().SetActive(!canSpin);
    const LuckyWheel* wheel = GetWheel().GetCurrentConfig();
    const int neededStars = wheel ? wheel->minStars : 0;
    const int collectedStars = neededStars - GetWheel().GetMissingStars();
    starText->SetText(fmt::format("{} / {}", collectedStars, neededStars));
    description->SetText(Translate(canSpin ? "pa_events_spinReady" : "pa_events_spin"));
}

}  // namespace Corvex
