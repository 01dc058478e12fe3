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
    return DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
}
ProfileSettings& GetMyProfileSettings() { return GetPlayer().GetSettings().GetProfile(); }
FBUser& GetMe() { return DataFramework::Get<FBHandler>()->GetMe(); }

// Returns the copy of a player's profile in the club's list of members, which is newer than `profile`. If the player isn't in the
// club, returns `profile`.
const FacebookUserProfile& FindLatestProfile(const FacebookUserProfile& profile, const Clubs::PublicClubProfile* club) {
    if (!club) return profile;
    const auto member = std::ranges::find(club->clubMembers, profile.userId, &Clubs::ClubMemberProfile::userId);
    if (member == club->clubMembers.end()) return profile;
    return *member;
}

}  // namespace

void PlayerImage::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, frameImage, avatarImage, facebookImage, avatarMask, laurelWreathGO);
}

void PlayerImage::SetMyProfile() { SetProfile(GetMe().GetFbUserProfile(), nullptr, true); }

// Shows a player of whom only the id is known. Finds their picture if they are the player of this phone, or a member of the club.
// Otherwise, shows the default picture.
void PlayerImage::SetProfile(const std::string& cognitoId, const Clubs::PublicClubProfile* club, bool canShowLaurelWreath) {
    FacebookUserProfile profile;
    profile.userId = cognitoId;
    SetProfile(profile.IsMine() ? GetMe().GetFbUserProfile() : profile, club, canShowLaurelWreath);
}

// Shows a player's picture, and a laurel wreath if they have won a tournament. `profile` may be outdated. If the player is in a
// club, the club's list of members has a newer copy. Without `club`, only looks in the club of this phone's player.
void PlayerImage::SetProfile(const FacebookUserProfile& profile, const Clubs::PublicClubProfile* club,
                             bool canShowLaurelWreath) {
    const auto ownClub = GetPlayer().GetSettings().GetClubSettings().GetClubProfile();
    const auto* clubOfPlayer = club ? club : ownClub.get();
    const FacebookUserProfile& latestProfile = FindLatestProfile(profile, clubOfPlayer);
    ++generation;   // if a photo of another player is still being loaded, it isn't shown any more
    // The phone knows its own player's latest picture, but only the club knows which tournaments they have won.
    if (profile.IsMine()) {
        ShowPicture(GetMe().GetFbUserProfile());
    } else {
        ShowPicture(latestProfile);
    }
    ShowWreath(latestProfile, canShowLaurelWreath);
    SetShowsOwnProfile(profile.IsMine());
}

// Shows the avatar, or the player's Facebook picture, which may have to be downloaded first.
void PlayerImage::ShowPicture(const FacebookUserProfile& profile) {
    const int avatar = profile.profilePictureSpriteId;
    const bool isPhoto =
        avatar == FacebookUserProfile::FacebookProfilePictureId && profile.facebook && !profile.facebook->id.empty();
    SetFrame(profile.profileBorderSpriteId);
    if (!isPhoto) return SetAvatar(avatar, nullptr);
    SetAvatar(DefaultAvatar, nullptr);   // until the photo is there, because this may still be the picture of somebody else
    const auto show = [this, self = Engine::Handle(this), startedFor = generation](const SpriteRef& photo) {
        if (!self || startedFor != generation) return;   // another player is shown by now
        SetAvatar(FacebookUserProfile::FacebookProfilePictureId, photo);
    };
    DataFramework::Get<FBHandler>()->GetPicture(profile.facebook->id, show, /*errorCallback=*/{});
}

// Shows a laurel wreath if the player has won the latest tournament of the Lantern Festival. The festival comes after the last
// city, at the "end of content" (EOC).
void PlayerImage::ShowWreath(const FacebookUserProfile& profile, bool canShowLaurelWreath) {
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const TournamentData* tournament = configuration->GetTournament(TournamentTypes::UserEOC);
    const std::string latestTournamentId = tournament ? tournament->lastLeaderboardId : "";
    const auto& wonIds = profile.wonLeaderboardIds;
    const bool hasWon = !latestTournamentId.empty() && std::ranges::find(wonIds, latestTournamentId) != wonIds.end();
    laurelWreathGO->SetActive(canShowLaurelWreath && hasWon && configuration->ui.eocTournaments.show);
}

// Shows the picture that a player has chosen: an avatar of the game, or their Facebook photo, which is `fbSprite`. If the photo is
// missing, shows the default avatar.
void PlayerImage::SetAvatar(int profilePictureSpriteId, const SpriteRef& fbSprite) {
    const auto avatars = GetAvatars();
    if (!avatars) return;
    const bool isPhoto = profilePictureSpriteId == FacebookUserProfile::FacebookProfilePictureId && fbSprite;
    const bool isAvatar = profilePictureSpriteId >= DefaultAvatar;   // negative ids don't belong to avatars
    const int pictureId = isAvatar || isPhoto ? profilePictureSpriteId : DefaultAvatar;
    avatarImage->SetSprite(avatars->GetPlayerAvatar(pictureId));   // for a photo, this is a neutral picture behind it
    avatarMask->SetEnabled(isPhoto);
    facebookImage->SetSprite(fbSprite);
    facebookImage->SetEnabled(isPhoto);
}

void PlayerImage::SetFrame(int profileBorderSpriteId) {
    if (const auto avatars = GetAvatars()) frameImage->SetSprite(avatars->GetPlayerFrame(profileBorderSpriteId));
}

// Shows the picture of this phone's player. The parameters replace what the player has chosen, for a preview.
void PlayerImage::SetMyFrameAndAvatar(std::optional<int> profileBorderSpriteId, std::optional<int> profilePictureSpriteId) {
    const int pictureId = profilePictureSpriteId.value_or(GetMyProfileSettings().GetPictureSpriteId());
    const bool isAvatar = pictureId != FacebookUserProfile::FacebookProfilePictureId;
    if (isAvatar) ++generation;   // if the player's photo is still being loaded, it isn't shown any more
    SetFrame(profileBorderSpriteId.value_or(GetMyProfileSettings().GetBorderSpriteId()));
    SetAvatar(pictureId, GetMe().GetPicture());
}

// If the image shows the player of this phone, it changes as soon as they choose another picture.
void PlayerImage::SetShowsOwnProfile(bool isMine) {
    if (DataFramework::IsNull() || showsOwnProfile == isMine) return;
    showsOwnProfile = isMine;
    if (isMine) {
        GetMyProfileSettings().changed.Add(this, &PlayerImage::OnProfileSettingChanged);
        GetMe().pictureChanged.Add(this, &PlayerImage::OnFacebookPictureChanged);
    } else {
        GetMyProfileSettings().changed.Remove(this, &PlayerImage::OnProfileSettingChanged);
        GetMe().pictureChanged.Remove(this, &PlayerImage::OnFacebookPictureChanged);
    }
}

}  // namespace Corvex::UI
