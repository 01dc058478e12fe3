#include "game/social/popups/PopupEditClub.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupEditClub)

void PopupEditClub::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, updateClubBehaviour);
}

// Fills the form with the club. When the player has saved the club, the popup closes.
void PopupEditClub::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<EditClubPopupData>(newData);
    if (!data) return;
    updateClubBehaviour->Init([self = Engine::Handle(this)] {
        if (self) self->ClosePopup();
    });
    updateClubBehaviour->UpdateContent(&data->clubData);
}

}  // namespace Corvex::Zuzivaz
