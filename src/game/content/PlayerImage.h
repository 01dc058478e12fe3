#pragma once

#include <optional>
#include <string>

#include "engine/graphics/Image.h"
#include "game/backend/records/ClubRecords.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex::UI {

// Shows a player's avatar or Facebook picture, with a frame. Winners of the Lantern Festival's latest tournament also get a laurel
// wreath. If the image shows the player of this device, it updates itself when they change their profile.
class PlayerImage : public Engine::Component {
public:
    static constexpr int DefaultAvatar = 0, DefaultFrame = 0;

    void SetMyProfile();
    // If the shown player is a member of `club`, uses the profile that the club has stored. If `club`
    // is null, uses the club of this device's player.
    void SetProfile(const std::string& cognitoId, const Clubs::PublicClubProfile* club = nullptr,
                    bool canShowLaurelWreath = false);
    void SetProfile(const FacebookUserProfile& profile, const Clubs::PublicClubProfile* club = nullptr,
                    bool canShowLaurelWreath = false);

    void SetAvatar(int profilePictureSpriteId, const Engine::SpriteRef& fbSprite);
    void SetFrame(int profileBorderSpriteId);
    void SetMyFrameAndAvatar(std::optional<int> profileBorderSpriteId = {}, std::optional<int> profilePictureSpriteId = {});

    void Describe(Engine::Fields& fields) override;

protected:
    void OnDestroy() override { SetShowsOwnProfile(false); }

private:
    void ShowPicture(const FacebookUserProfile& profile);
    void ShowWreath(const FacebookUserProfile& profile, bool canShowLaurelWreath);
    void SetShowsOwnProfile(bool isMine);
    void OnProfileSettingChanged(Setting<>&) { SetMyFrameAndAvatar(); }
    void OnFacebookPictureChanged(const Engine::SpriteRef&) { SetMyFrameAndAvatar(); }

    Engine::Handle<Engine::Image> frameImage, avatarImage, facebookImage;
    Engine::Handle<Engine::Mask> avatarMask;
    Engine::Handle<Engine::SceneObject> laurelWreathGO;

    int generation = 0;     // incremented for each shown player; pictures that arrive later for a previous player are ignored
    bool showsOwnProfile = false;
};

}  // namespace Corvex::UI
