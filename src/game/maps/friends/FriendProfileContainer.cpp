#include "game/maps/friends/FriendProfileContainer.h"

#include <algorithm>

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/friends/MaxFriendsComponent.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/profile/PopupUserProfile.h"

namespace Corvex {

REGISTER_COMPONENT(FriendProfileContainer)

void FriendProfileContainer::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, button, profileName); }

void FriendProfileContainer::OnCreate() { button->clicked.Add(this, &FriendProfileContainer::OnClick); }

void FriendProfileContainer::OnEnable() {
    const auto group = GetComponent<Engine::CanvasGroup>();
    group->alpha = 0;
    CommandLibrary::Commands::RunOn(CommandLibrary::Commands::AlphaTo(group, 1, 0.25), *this);
}

// Shows a friend's first name beside their picture on the map, and keeps it up to date.
void FriendProfileContainer::SetFriend(std::shared_ptr<FBUser> newFriend) {
    if (shownFriend) shownFriend->firstNameChanged.Remove(this, &FriendProfileContainer::ShowName);
    shownFriend = std::move(newFriend);
    shownFriend->firstNameChanged.Add(this, &FriendProfileContainer::ShowName);
    ShowName(shownFriend->GetFirstName());
}

// The first tap on a folded row of friends spreads it out. Otherwise a tap opens the friend's profile, and folds the row again.
void FriendProfileContainer::OnClick() {
    const auto row = GetComponentInParent<MaxFriendsComponent>();
    const bool isWithOthers = row && row->IsPile();
    if (isWithOthers && !row->IsSpreadOut()) return row->SetSpreadOut(true);
    if (isWithOthers) row->SetSpreadOut(false);
    OnEntryClicked();
}

// Opens the friend's profile, which also shows the city that they have reached. If that city isn't released for the player yet, the
// profile shows the last one that is.
void FriendProfileContainer::OnEntryClicked() {
    const int friendsCityId = shownFriend->GetCurrentLevel().worldIndex;
    const auto* lastReleasedCity = GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
    Zuzivaz::UserProfilePuData data;
    data.userProfile = shownFriend->GetFbUserProfile();
    // Later cities have higher IDs, so this is the earlier one of the two cities.
    if (lastReleasedCity) data.currentLocation = std::min(friendsCityId, lastReleasedCity->cityId);
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupUserProfile>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex
