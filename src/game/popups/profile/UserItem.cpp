#include "game/popups/profile/UserItem.h"

#include "engine/scene/Fields.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/profile/PopupUserProfile.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

void UserItemBase::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, playerImage, nameText, levelText, infoButton, backgroundGO);
}

void UserItemBase::OnCreate() {
    if (infoButton) infoButton->clicked.Add(this, &UserItemBase::OnInfoButtonTriggered);
}

// This class is a row in a list of players, for example in a ranking. Called when the row gets a player to show. If that is the
// player of this phone, the row is updated whenever they change their name or picture.
void UserItemBase::OnProfileStored() {
    isMine = GetShownProfile().IsMine();
    const bool mustStartListening = isMine && !isListening;
    if (mustStartListening) {
        // This never ends. If the row shows somebody else later, a change only makes it show the same again.
        isListening = true;
        GetPlayer().GetSettings().GetProfile().changed.Add(this, &UserItemBase::OnMyProfileChanged);
    }
    RefreshUserProfile();
}

// Shows the name, picture and gold stars of a player in a list. Returns false if the row has been destroyed.
bool UserItemBase::RefreshUserProfile() {
    if (IsDestroyed()) return false;
    FacebookUserProfile& profile = GetShownProfile();
    UserSettings& settings = GetPlayer().GetSettings();
    if (isMine) {   // the player may have changed their picture since the backend sent the list
        profile.profilePictureSpriteId = settings.GetProfile().GetPictureSpriteId();
        profile.profileBorderSpriteId = settings.GetProfile().GetBorderSpriteId();
    }
    if (backgroundGO) backgroundGO->SetActive(isMine);   // highlights the player's own row
    playerImage->SetProfile(profile);
    nameText->SetPlainText(settings.GetClubSettings().GetUserName(profile));   // for club members, the name that the club knows
    levelText->SetText(std::to_string(profile.goldenStarCount));   // in spite of its name, this text shows the gold stars
    return true;
}

// Opens the profile of a player from a list.
void UserItemBase::ShowFacebookProfile(const FacebookUserProfile& profile) {
    UserProfilePuData data;
    data.userProfile = profile;
    if (profile.IsMine()) {   // the player may have changed these since the backend sent the list
        UserSettings& settings = GetPlayer().GetSettings();
        data.userProfile->profileName = settings.GetProfile().GetUserName();
        data.userProfile->selectedTileSetId = settings.GetSelectedTileSetId();
    }
    Popup::PopupManager::GetInstance().ShowPopup<PopupUserProfile>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz
