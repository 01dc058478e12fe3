#include "game/popups/friends/InterfaceFBSelectionItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceFBSelectionItem)

void InterfaceFBSelectionItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, playerName, checkMark, playerImage); }

void InterfaceFBSelectionItem::OnCreate() {
    GetComponent<Engine::Button>()->clicked.Add(this, &InterfaceFBSelectionItem::OnClick);
}

void InterfaceFBSelectionItem::SetFriend(std::shared_ptr<FBUser> newUser) {
    user = std::move(newUser);
    // Names may arrive later than the list of friends.
    user->firstNameChanged.Add(*this, [this](const std::string&) { ShowName(); });
    ShowName();
    playerImage->SetProfile(user->GetFbUserProfile());
}

void InterfaceFBSelectionItem::OnClick() {
    SetSelected(!IsSelected());
    selectionCallback();
}

}  // namespace Corvex::Zuzivaz
