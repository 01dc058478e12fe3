#pragma once

#include <optional>
#include <string>

#include "engine/graphics/Image.h"
#include "game/backend/records/ClubRecords.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex::UI {

// A player's picture wherever players appear: an avatar or his photo from Facebook, in a frame, with a wreath for who has won
// the latest tournament at the end of content. While it shows the player himself, it follows what he changes.
class PlayerImage : public Engine::Component {
public:
    static constexpr int DefaultAvatar = 0, DefaultFrame = 0;

    void SetMyProfile();
    // Members of the club (the player's own without one) are shown as the club knows them.
    void SetProfile(const std::string& cognitoId, const Clubs::PublicClubProfile* club = nullptr,
                    bool canShowLaurelWreath = false);
    void SetProfile(const FacebookUserProfile& profile, const Clubs::PublicClubProfile* club = nullptr,
                    bool canShowLaurelWreath = false);

    void SetAvatar(int profilePictureSpriteId, const Engine::SpriteRef& fbSprite);
    void SetFrame(int profileBorderSpriteId);
    void SetMyFrameAndAvatar(std::optional<int> profileBorderSpriteId = {}, std::optional<int> profilePictureSpriteId = {});

    void Describe(Engine::Fields& fields) override;

protected:
    void OnDestroy() override { Follow(false); }

private:
    void ShowPicture(const FacebookUserProfile& profile);
    void ShowWreath(const FacebookUserProfile& profile, bool canShowLaurelWreath);
    void Follow(bool isMine);
    void OnProfileSettingChanged(Setting<>&) { SetMyFrameAndAvatar(); }
    void OnFacebookPictureChanged(const Engine::SpriteRef&) { SetMyFrameAndAvatar(); }

    Engine::Handle<Engine::Image> frameImage, avatarImage, facebookImage;
    Engine::Handle<Engine::Mask> avatarMask;
    Engine::Handle<Engine::SceneObject> laurelWreathGO;

    int shown = 0;          // counts the players: a picture that comes late must not cover the next one
    bool isFollowing = false;
};

}  // namespace Corvex::UI
