#pragma once

#include "engine/graphics/Image.h"

namespace Corvex::Clubs {
struct BasicClubProfile;
}

namespace Corvex::Zuzivaz {

// The badge of a club. It has a laurel wreath if a member of the club has won the latest tournament of the Lantern Festival.
class ClubBadge : public Engine::Component {
public:
    // Hides the badge if clubProfile is null.
    void SetClubProfile(const Clubs::BasicClubProfile* clubProfile, bool canShowLaurelWreath);
    void SetBadge(int badgeId);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> badgeImage;
    Engine::Handle<Engine::SceneObject> laurelWreath;
};

}  // namespace Corvex::Zuzivaz
