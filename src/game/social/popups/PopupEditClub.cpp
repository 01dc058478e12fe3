#include "game/social/popups/PopupEditClub.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupEditClub)

void PopupEditClub::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, updateClubBehaviour);
}

// Fills the form with the club. When the player has saved the club, the popup passes it on to onSaved() and closes.
void PopupEditClub::UpdatePopup(const PopupData& newData) {
    data = Expect<EditClubPopupData>(newData);
    if (!data) return;
    updateClubBehaviour->Init([self = Engine::Handle(this), shown = data](const Clubs::BasicClubProfile& club) {
        if (shown->onSaved) shown->onSaved(club);
        // `data` is a new object each time this popup opens. So it differs from `shown` if the popup has been opened again since.
        if (self && self->data == shown) self->ClosePopup();
    });
    updateClubBehaviour->UpdateContent(&data->clubData);
}

}  // namespace Corvex::Zuzivaz
