#include "game/accounts/popups/PopupCCPA.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupCCPA)

void PopupCCPA::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, choice, explanation, okButton);
}

void PopupCCPA::OnCreate() {
    PopupBase::OnCreate();
    okButton->clicked.Add(this, &PopupCCPA::OnOkayButtonPressed);
}

void PopupCCPA::UpdatePopup(const PopupData& newData) {
    // In older versions, progress from another device could replace the refusal. But this device still knows it.
    const bool hasRefused = !GetPlayer().GetProgress().GetMayShareData() || ComplianceHelper::HasRefusedDataSharing();
    choice->SetOnWithoutNotify(!hasRefused);
}

// Stores whether the player allows the game to share their data with advertisers.
void PopupCCPA::OnOkayButtonPressed() {
    const bool mayShareData = choice->IsOn();
    GetPlayer().GetProgress().SetMayShareData(mayShareData);              // so that a refusal reaches the player's other devices
    ComplianceHelper::SetComplianceStatus(/*doNotSell=*/!mayShareData);   // for this device
    ClosePopup();
}

// Opens the page about the privacy of Californians if the player has tapped the link in the text.
void PopupCCPA::OnPointerClick(const Engine::PointerEvent& event) {
    const auto tappedPoint = Engine::Vector2(explanation->GetTransform().InverseTransformPoint(event.worldPosition));
    const bool isOnLink = explanation->GetLinkAt(tappedPoint) == "id1";   // the link's ID in all translations
    if (!isOnLink) return;
    const auto& parameters = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters();
    Engine::Platform::OpenUrl(parameters.privacyPage + "#california");
}

}  // namespace Corvex::Zuzivaz
