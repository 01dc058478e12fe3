#include "game/events/boosters/PopUpStorm.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopUpStorm)

void PopUpStorm::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, header, activationContent, eventOverContent);
}

// Tells the player that the storm booster is active, or that its event is over.
void PopUpStorm::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupStormData>(newData);
    if (!data) return;
    header->SetText(Translate(data->eventOver ? "pu_storm_event_over_header" : "pu_storm_activation_header"));
    activationContent->SetActive(!data->eventOver);
    eventOverContent->SetActive(data->eventOver);
}

}  // namespace Corvex::Zuzivaz
