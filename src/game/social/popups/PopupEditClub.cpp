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

// Fills the form with the club. When the club is saved, the popup passes it on and closes.
void PopupEditClub::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<EditClubPopupData>(newData);
    if (!data) return;
    success = data->updateClubPU;
    updateClubBehaviour->Init([self = Engine::Handle(this)](const Clubs::BasicClubProfile& club) {
        if (self) self->OnClubEdited(club);
    });
    updateClubBehaviour->UpdateContent(&data->clubData);
}

void PopupEditClub::OnClubEdited(const Clubs::BasicClubProfile& club) {
    if (success) success(club);
    ClosePU();
}

}  // namespace Corvex::Zuzivaz
