#include "game/accounts/profile/PopupEditProfile.h"

#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/accounts/profile/ProfileSelectionPopup.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/extensions/Visible.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/social/Moderation.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Extension::StringExtensions;
using Popup::PopupManager;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;

REGISTER_COMPONENT(PopupEditProfile)

void PopupEditProfile::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, playerImage, nameInput, picturesButton, framesButton);
}

// Lets the player edit their name. The name is checked when they leave the field.
void PopupEditProfile::OnCreate() {
    PopupBase::OnCreate();
    GetPlayer().GetSettings().GetProfile().changed.Add(this, &PopupEditProfile::OnProfileChanged);
    nameInput->selected.Add(*this, [this] {   // so that the player needn't delete "Guest" before they type their name
        if (nameInput->GetText() == Translate("profileName_guest")) nameInput->SetText("");
    });
    nameInput->submitted.Add(*this, [this](const std::string&) { nameInput->Deselect(); });
    nameInput->deselected.Add(*this, [this] { OnNameChanged(nameInput->GetText()); });
    picturesButton->clicked.Add([] { PopupManager::GetInstance().ShowPopup<PopupAvatars>(); });
    framesButton->clicked.Add([] { PopupManager::GetInstance().ShowPopup<PopupFrames>(); });
}

void PopupEditProfile::OnStart() {
    ShowStoredName();
    playerImage->SetMyProfile();
}

void PopupEditProfile::UpdatePopup(const PopupData& newData) {
    ShowStoredName();
}

void PopupEditProfile::ShowStoredName() {
    if (!nameInput->IsSelected()) nameInput->SetText(GetPlayer().GetSettings().GetProfile().GetDisplayName());
}

// Called when the player has typed a new name for their profile. Other players see this name, so a web service checks whether it is
// decent. If the name can't be used, the text field shows the old one again.
void PopupEditProfile::OnNameChanged(const std::string& newName) {
    const std::string name = StringExtensions::RemoveLineBreaks(newName);
    const std::string letters = StringExtensions::RemoveEmojis(name);
    const bool hasLetters = Extension::IsVisible(letters);   // false if there are only emojis or spaces
    const bool isNew = name != GetPlayer().GetSettings().GetProfile().GetDisplayName();
    if (!hasLetters || !isNew) return ShowStoredName();
    AskModeration(&ProfanityFilterService::CheckUserName, letters, [=, this, self = Engine::Handle(this)](Decency decency) {
        if (!self) return;   // the popup doesn't exist any more
        if (decency == Decency::Decent) return Store(name);
        ShowStoredName();
        // If the check has failed, AskModeration() has already shown an error message.
        if (decency == Decency::Indecent) PopupManager::GetInstance().ShowToast(Translate("pu_profile_nameRefused"));
    });
}

// Saves the player's new name, and sends it to the server.
void PopupEditProfile::Store(const std::string& name) {
    GetPlayer().GetSettings().GetProfile().SetDisplayName(name);
    GetPlayer().SyncWithServer();
    GetPlayer().StartRoutine(GetPlayer().GetCloudSync().WaitForSyncs([self = Engine::Handle(this)] {
        if (self) self->ShowStoredName();   // the server may have changed the name during the sync
    }));
}

}  // namespace Corvex::Zuzivaz
