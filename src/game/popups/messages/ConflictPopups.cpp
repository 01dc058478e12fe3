#include "game/popups/messages/ConflictPopups.h"

#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupVersionUpdate.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(ConflictPopups)

class ConflictPopups::Dialogs : public ConflictDialogs {
    void ShowSpinner(bool show) override;
    void ShowMessage(const std::string& header, const std::string& text) override;
    void AskYesNo(const std::string& headerKey, const std::string& text,
                  std::function<void(bool yes)> answered) override;
    void ShowVersionUpdate() override;   // which can't be closed
};

void ConflictPopups::OnCreate() {
    DataFramework::Get<UserDataBehaviour>()->GetCloudSync().dialogs = std::make_unique<Dialogs>();
}

void ConflictPopups::Dialogs::ShowSpinner(bool show) {
    if (show || !PopupManager::IsNull()) PopupManager::GetInstance().SetShowSpinner(show);
}

void ConflictPopups::Dialogs::ShowMessage(const std::string& header, const std::string& text) {
    Zuzivaz::MessageData data;
    data.uniqueHeader = header;
    data.uniqueMessage = text;
    PopupManager::GetInstance().ShowPopupSafe<Zuzivaz::PopupMessage>(data);
}

void ConflictPopups::Dialogs::AskYesNo(const std::string& headerKey, const std::string& text,
                               std::function<void(bool)> answered) {
    Zuzivaz::YesNoData data;
    data.locaIdHeader = headerKey;
    data.localizedOverrideText = text;
    data.onOption1 = [answered] { answered(true); };
    data.onOption2 = [answered] { answered(false); };
    data.closeAfterChoosing = true;
    PopupManager::GetInstance().ShowPopupSafe<Zuzivaz::PopupYesNo>(data);
}

void ConflictPopups::Dialogs::ShowVersionUpdate() {
    const Zuzivaz::VersionUpdateData data(GameConfigLoader::VersionStatus::Deprecated);
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupVersionUpdate>(OpenFlags::IsUnclearable, data);
}

}  // namespace Corvex
