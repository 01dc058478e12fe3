#pragma once

#include "engine/graphics/Image.h"

namespace Corvex::Clubs {
struct BasicClubProfile;
}

namespace Corvex::Zuzivaz {

// A club's sign, with a wreath for who has won the latest tournament at the end of content.
class ClubBadge : public Engine::Component {
public:
    void SetClubProfile(const Clubs::BasicClubProfile* clubProfile, bool canShowLaurelWreath);   // hides without a club
    void SetBadge(int badgeId);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> badgeImage;
    Engine::Handle<Engine::SceneObject> laurelWreath;
};

}  // namespace Corvex::Zuzivaz
