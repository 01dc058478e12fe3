#pragma once

#include "game/social/ClubPopups.h"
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
    Engine::Handle<UpdateClubBehaviour> updateClubBehaviour;
};

}  // namespace Corvex::Zuzivaz
