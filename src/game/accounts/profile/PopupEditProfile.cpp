#include "game/accounts/profile/PopupEditProfile.h"

#include "engine/core/Strings.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/accounts/profile/ProfileSelectionPopup.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "sdk/moderation/ProfanityFilterService.h"

namespace Corvex::Zuzivaz {

using Extension::StringExtensions;
using Popup::PopupManager;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;
using Vantor::ProfanityFilterSdk::ValidationResult;
using Vantor::ProfanityFilterSdk::ValidationResultType;

REGISTER_COMPONENT(PopupEditProfile)

void PopupEditProfile::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, playerImage, nameInput, picturesButton, framesButton);
}

void PopupEditProfile::OnCreate() {
    PopupBase::OnCreate();
    GetPlayer().GetSettings().GetProfile().changed.Add(this, &PopupEditProfile::OnProfileChanged);
    nameInput->submitted.Add(*this, [this](const std::string&) { nameInput->Deselect(); });
    nameInput->deselected.Add(*this, [this] { OnNameChanged(nameInput->GetText()); });
    picturesButton->clicked.Add([] { PopupManager::GetInstance().ShowPU<PopupAvatars>(); });
    framesButton->clicked.Add([] { PopupManager::GetInstance().ShowPU<PopupFrames>(); });
}

void PopupEditProfile::OnStart() {
    ShowStoredName();
    playerImage->SetMyProfile();
}

void PopupEditProfile::UpdatePopup(const PopupData& newData) {
    ShowStoredName();
}

void PopupEditProfile::ShowStoredName() {
    if (!nameInput->IsSelected()) nameInput->SetText(GetPlayer().GetSettings().GetProfile().GetUrlReadyProfileName());
}

void PopupEditProfile::OnNameChanged(const std::string& newName) {
    const std::string name = StringExtensions::RemoveLineBreaks(newName);
    const std::string letters = StringExtensions::RemoveEmojis(name);
    const int asked = ++askedNames;
    if (Engine::Trim(letters).empty() || name == GetPlayer().GetSettings().GetProfile().GetUrlReadyProfileName()) {
        return ShowStoredName();
    }
    const auto answer = [=, this, self = Engine::Handle(this)](bool isDecent) {
        if (!self || asked != askedNames) return;
        if (isDecent) return Store(name);
        ShowStoredName();
        PopupManager::GetInstance().ShowToast(Translate("pu_profile_nameRefused"));
    };
    const bool isAsked = Engine::Guard([&] {
        ProfanityFilterService::GetService()
            .CheckUserName(letters)
            .Then([answer](const ValidationResult& result) { answer(result.result == ValidationResultType::Valid); })
            .Catch([answer](const std::exception_ptr&) { answer(false); });
    }, "when a name is checked");
    if (!isAsked) answer(false);
}

void PopupEditProfile::Store(const std::string& name) {
    GetPlayer().GetSettings().GetProfile().SetUrlReadyProfileName(name);
    GetPlayer().GetCloudSync().SyncProgress([self = Engine::Handle(this)](CloudSync::Result) {
        if (self) self->ShowStoredName();   // as others may see it
    });
}

}  // namespace Corvex::Zuzivaz
