#pragma once

#include "game/social/form/UpdateClubBehaviour.h"
#include "game/social/tabs/ClubTabs.h"

namespace Corvex::Zuzivaz {

class CreateTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::Create; }
    void Show() override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<UpdateClubBehaviour> updateClubBehaviour;
};

}  // namespace Corvex::Zuzivaz
