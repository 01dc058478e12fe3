#include "game/ads/consent/TrackingObserver.h"

#include "engine/scene/ComponentTypes.h"
#include "game/ads/consent/ATTHelper.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(TrackingObserver)

void TrackingObserver::OnCreate() {
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &TrackingObserver::AskAtOnce);
}

// Called when the configuration has been loaded. It can require that the system asks the player at once whether the game may track
// them.
void TrackingObserver::AskAtOnce() {
    if (!ATTHelper::SupportsATT() || !DataFramework::Get<GameConfigBehaviour>()->GetUI().idfaShowInstantly) return;
    const bool isUndecided = ITrackingPrompt::instance->GetStatus() == ITrackingPrompt::TrackingStatus::NotDetermined;
    if (!isUndecided || hasAsked) return;
    hasAsked = true;
    ATTHelper::RequestIDFA();
}

void TrackingObserver::OnFocus(bool hasFocus) {
    if (hasFocus && DataFramework::Get<AWSCognitoLambda>()->HasFinishedGetConfiguration()) ATTHelper::FireIdfaChanged();
}

}  // namespace Corvex
