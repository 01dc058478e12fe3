#include "game/state/storage/ConflictDialogs.h"

#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupVersionUpdate.h"
#include "game/popups/messages/PopupYesNo.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;

void ConflictDialogs::ShowSpinner(bool show) {
    if (show || !PopupManager::IsNull()) PopupManager::GetInstance().SetShowSpinner(show);
}

void ConflictDialogs::ShowMessage(const std::string& header, const std::string& text) {
    Zuzivaz::MessageData data;
    data.uniqueHeader = header;
    data.uniqueMessage = text;
    PopupManager::GetInstance().ShowPopupSafe<Zuzivaz::PopupMessage>(data);
}

void ConflictDialogs::AskYesNo(const std::string& headerKey, const std::string& text,
                               std::function<void(bool)> answered) {
    Zuzivaz::YesNoData data;
    data.locaIdHeader = headerKey;
    data.localizedOverrideText = text;
    data.onOption1 = [answered] { answered(true); };
    data.onOption2 = [answered] { answered(false); };
    data.closeAfterChoosing = true;
    PopupManager::GetInstance().ShowPopupSafe<Zuzivaz::PopupYesNo>(data);
}

void ConflictDialogs::ShowVersionUpdate() {
    const Zuzivaz::VersionUpdateData data(GameConfigLoader::VersionStatus::Deprecated);
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupVersionUpdate>(OpenFlags::IsUnclearable, data);
}

}  // namespace Corvex
