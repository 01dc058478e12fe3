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
    AUTHORED(fields, choice, explanation, okButton);
}

void PopupCCPA::OnCreate() {
    PopupBase::OnCreate();
    okButton->clicked.Add(this, &PopupCCPA::OnOkayButtonPressed);
}

void PopupCCPA::UpdatePopup(const PopupData& newData) {
    choice->SetOnWithoutNotify(GetPlayer().GetProgress().GetCCPAOptted());
}

void PopupCCPA::OnOkayButtonPressed() {
    GetPlayer().GetProgress().SetCCPAOptted(choice->IsOn());
    ComplianceHelper::SetComplianceStatus(!choice->IsOn());
    ClosePU();
}

void PopupCCPA::OnPointerClick(const Engine::PointerEvent& event) {
    const auto place = Engine::Vector2(explanation->GetTransform().InverseTransformPoint(event.worldPosition));
    if (explanation->GetLinkAt(place) != "id1") return;
    const auto& parameters = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters();
    Engine::Platform::OpenUrl(parameters.privacyPage + "#california");
}

}  // namespace Corvex::Zuzivaz
