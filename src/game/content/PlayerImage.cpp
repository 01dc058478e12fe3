#include "game/content/PlayerImage.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/FallbackAddressable.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::UI {

using Engine::SpriteRef;

REGISTER_COMPONENT(PlayerImage)

namespace {

std::shared_ptr<const AvatarsProvider> GetAvatars() {
    return DataFramework::Get<AddressableManager>()->GetFallbackAsset<AvatarsProviderAddressable>();
}
ProfileSettings& GetMyChoices() { return GetPlayer().GetSettings().GetProfile(); }
FBUser& GetMe() { return DataFramework::Get<FBHandler>()->GetMe(); }

}  // namespace

void PlayerImage::Describe(Engine::Fields& fields) {
    AUTHORED(fields, frameImage, avatarImage, facebookImage, avatarMask, laurelWreathGO);
}

void PlayerImage::SetMyProfile() { SetProfile(GetMe().GetFbUserProfile(), nullptr, true); }

void PlayerImage::SetProfile(const std::string& cognitoId, const Clubs::PublicClubProfile* club, bool canShowLaurelWreath) {
    FacebookUserProfile profile;
    profile.userId = cognitoId;
    SetProfile(profile.IsMine() ? GetMe().GetFbUserProfile() : profile, club, canShowLaurelWreath);
}

void PlayerImage::SetProfile(const FacebookUserProfile& profile, const Clubs::PublicClubProfile* club,
                             bool canShowLaurelWreath) {
    const auto ownClub = GetPlayer().GetSettings().GetClubSettings().GetClubProfile();
    if (!club) club = ownClub.get();
    const FacebookUserProfile* known = &profile;
    if (club) {
        const auto member = std::ranges::find(club->clubMembers, profile.userId, &Clubs::ClubMemberProfile::userId);
        if (member != club->clubMembers.end()) known = &*member;
    }
    ++shown;
    ShowPicture(profile.IsMine() ? profile : *known);   // the club's copy of the player's own profile may be outdated
    ShowWreath(*known, canShowLaurelWreath);
    Follow(profile.IsMine());
}

void PlayerImage::ShowPicture(const FacebookUserProfile& profile) {
    const int frame = profile.profileBorderSpriteId, avatar = profile.profilePictureSpriteId;
    const bool isPhoto =
        avatar == FacebookUserProfile::FacebookProfilePictureId && profile.facebook && !profile.facebook->id.empty();
    if (!isPhoto) {
        SetFrame(frame);
        return SetAvatar(std::max(avatar, DefaultAvatar), nullptr);
    }
    const auto show = [this, self = Engine::Handle(this), frame, asked = shown](int id, const SpriteRef& photo) {
        if (!self || asked != shown) return;
        SetFrame(frame);
        SetAvatar(id, photo);
    };
    DataFramework::Get<FBHandler>()->GetPicture(
        profile.facebook->id,
        [show](const SpriteRef& photo) { show(FacebookUserProfile::FacebookProfilePictureId, photo); },
        [show](const std::string&) { show(DefaultAvatar, nullptr); });
}

void PlayerImage::ShowWreath(const FacebookUserProfile& profile, bool canShowLaurelWreath) {
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const TournamentData* tournament = configuration->GetTournament(TournamentTypes::UserEOC);
    const std::string last = tournament ? tournament->lastLeaderboardId : "";
    const bool hasWon = !last.empty() && std::ranges::find(profile.wonLeaderboardIds, last) != profile.wonLeaderboardIds.end();
    laurelWreathGO->SetActive(canShowLaurelWreath && hasWon && configuration->ui.eocTournaments.show);
}

void PlayerImage::SetAvatar(int profilePictureSpriteId, const SpriteRef& fbSprite) {
    const auto avatars = GetAvatars();
    if (!avatars) return;
    const bool isPhoto = profilePictureSpriteId == FacebookUserProfile::FacebookProfilePictureId && fbSprite;
    avatarImage->SetSprite(
        avatars->GetPlayerAvatar(isPhoto ? profilePictureSpriteId : std::max(profilePictureSpriteId, DefaultAvatar)));
    avatarMask->SetEnabled(isPhoto);
    facebookImage->SetSprite(fbSprite);
    facebookImage->SetEnabled(isPhoto);
}

void PlayerImage::SetFrame(int profileBorderSpriteId) {
    if (const auto avatars = GetAvatars()) frameImage->SetSprite(avatars->GetPlayerFrame(profileBorderSpriteId));
}

void PlayerImage::SetMyFrameAndAvatar(std::optional<int> profileBorderSpriteId, std::optional<int> profilePictureSpriteId) {
    SetFrame(profileBorderSpriteId.value_or(GetMyChoices().GetBorderSpriteId()));
    SetAvatar(profilePictureSpriteId.value_or(GetMyChoices().GetPictureSpriteId()), GetMe().GetPicture());
}

void PlayerImage::Follow(bool isMine) {
    if (DataFramework::IsNull() || std::exchange(isFollowing, isMine) == isMine) return;
    if (isMine) {
        GetMyChoices().changed.Add(this, &PlayerImage::OnProfileSettingChanged);
        GetMe().pictureChanged.Add(this, &PlayerImage::OnFacebookPictureChanged);
    } else {
        GetMyChoices().changed.Remove(this, &PlayerImage::OnProfileSettingChanged);
        GetMe().pictureChanged.Remove(this, &PlayerImage::OnFacebookPictureChanged);
    }
}

}  // namespace Corvex::UI
