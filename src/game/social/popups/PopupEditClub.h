#pragma once

#include "game/social/form/UpdateClubBehaviour.h"
#include "game/social/popups/ClubPopup.h"

namespace Corvex::Zuzivaz {

// Lets leaders edit their club.
class PopupEditClub : public ClubPopup {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnClubEdited(const Clubs::BasicClubProfile& club);

    Engine::Handle<UpdateClubBehaviour> updateClubBehaviour;
    UpdateClubBehaviour::SuccessCallback onSaved;
};

}  // namespace Corvex::Zuzivaz
