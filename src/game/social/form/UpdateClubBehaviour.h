#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/backend/records/BasicClubProfile.h"

namespace Corvex::Zuzivaz {

// The form in which a player founds a club, or changes his own. Its fields are still to come.
class UpdateClubBehaviour : public Engine::Component {
public:
    using SuccessCallback = std::function<void(const Clubs::BasicClubProfile& club)>;

    // Each time it is shown, in this order. Without data a club is founded.
    void Init(SuccessCallback successCallback) {}
    void UpdateContent(const Clubs::ClubData* clubData) {}
};

}  // namespace Corvex::Zuzivaz
