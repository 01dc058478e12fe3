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

void FriendProfileContainer::Describe(Engine::Fields& fields) { AUTHORED(fields, button, profileName); }

void FriendProfileContainer::OnCreate() { button->clicked.Add(this, &FriendProfileContainer::OnClick); }

void FriendProfileContainer::OnEnable() {
    const auto group = GetComponent<Engine::CanvasGroup>();
    group->alpha = 0;
    CommandLibrary::Commands::RunOn(CommandLibrary::Commands::AlphaTo(group, 1, 0.25), *this);
}

void FriendProfileContainer::UpdateWithData(std::shared_ptr<FBUser> user) {
    if (fbUser) fbUser->firstNameChanged.Remove(this, &FriendProfileContainer::ShowName);
    fbUser = std::move(user);
    fbUser->firstNameChanged.Add(this, &FriendProfileContainer::ShowName);
    ShowName(fbUser->GetFirstName());
}

void FriendProfileContainer::OnClick() {
    const auto row = GetComponentInParent<MaxFriendsComponent>();
    const bool isInPile = row && row->IsPile();
    if (isInPile) row->SetFoldedOut(!row->IsFoldedOut());
    if (!isInPile || !row->IsFoldedOut()) OnEntryClicked();
}

void FriendProfileContainer::OnEntryClicked() {
    const int lastCity = static_cast<int>(GetConfiguration().GetCities(true).size()) - 1;
    Zuzivaz::UserProfilePuData data;
    data.userProfile = fbUser->GetFbUserProfile();
    data.currentLocation = std::clamp(fbUser->GetProgressIndices().worldIndex, 0, std::max(lastCity, 0));
    Popup::PopupManager::GetInstance().ShowPU<Zuzivaz::PopupUserProfile>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex
