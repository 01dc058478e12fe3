#include "game/social/popups/PopupEditClub.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/social/ClubPopups.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupEditClub)

void PopupEditClub::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, updateClubBehaviour);
}

// Fills the form with the club. When the player has saved the club, the popup passes it on to onSaved() and closes.
void PopupEditClub::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<EditClubPopupData>(newData);
    if (!data) return;
    onSaved = data->onSaved;
    updateClubBehaviour->Init([self = Engine::Handle(this)](const Clubs::BasicClubProfile& club) {
        if (self) self->OnClubEdited(club);
    });
    updateClubBehaviour->UpdateContent(&data->clubData);
}

void PopupEditClub::OnClubEdited(const Clubs::BasicClubProfile& club) {
    if (onSaved) onSaved(club);
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
