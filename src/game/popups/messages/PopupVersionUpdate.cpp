#include "game/popups/messages/PopupVersionUpdate.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using VersionStatus = GameConfigLoader::VersionStatus;

REGISTER_COMPONENT(PopupVersionUpdate)

void PopupVersionUpdate::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, messageText, updateButton, closeButton);
}

void PopupVersionUpdate::OnCreate() {
    PopupBase::OnCreate();
    updateButton->clicked.Add(this, &PopupVersionUpdate::OnUpdateButtonClicked);
}

// Asks the player to install a newer version of the game. If this version is no longer supported, they can't close the popup.
void PopupVersionUpdate::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<VersionUpdateData>(newData);
    if (!data) return;
    Assertions::Assert::IsTrue(data->status != VersionStatus::Running, "status != Running");
    const bool isMandatory = data->status == VersionStatus::Deprecated;
    const bool isRecommended = data->status == VersionStatus::RunningButNewVersionAvailable;
    if (!isMandatory && !isRecommended) return;
    headerText->SetText(Translate("pu_versionupdate_header"));
    messageText->SetText(Translate(isMandatory ? "pu_versionupdate_message_mandatory" : "pu_versionupdate_message"));
    closeButton->SetActive(!isMandatory);
}

void PopupVersionUpdate::OnUpdateButtonClicked() {
    Engine::Platform::OpenUrl(DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().GetRateMeLink());
}

}  // namespace Corvex::Zuzivaz
