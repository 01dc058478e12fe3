#include "game/accounts/profile/ProfileObservationBubble.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/accounts/profile/ProfileObserver.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(ProfileObservationBubble)

void ProfileObservationBubble::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, type, bubble, bubbleText); }

void ProfileObservationBubble::OnCreate() {
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(this, &ProfileObservationBubble::OnSceneChanged);
    DataFramework::Get<ProfileObserver>()->allSeen.Add(this, &ProfileObservationBubble::Refresh);
}

void ProfileObservationBubble::Refresh() {
    const int count = DataFramework::Get<ProfileObserver>()->GetCountOfNewlyUnlockedFeatures(type);
    bubble->SetActive(count > 0);
    bubbleText->SetText(std::to_string(count));
}

}  // namespace Corvex
