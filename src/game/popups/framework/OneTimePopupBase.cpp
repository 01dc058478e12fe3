#include "game/popups/framework/OneTimePopupBase.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

ErrorType OneTimePopupBase::CheckOpenConditions(const PopupData& data) {
    GenerateUniqueId(data);
    Assertions::Assert::IsFalse(uniqueId.empty(), "!UniqueId.IsNullOrEmpty()");
    const bool isSeen = GetPlayer().GetProgress().AlreadySeenOneTimePopup(uniqueId);
    return isSeen ? ErrorType::Silent : PopupBase::CheckOpenConditions(data);
}

void OneTimePopupBase::ClosePU() {
    if (Popup::PopupManager::IsClosing()) return;
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    auto seen = userData->GetProgress().GetOneTimePopupsSeen();
    seen.push_back(uniqueId);
    userData->GetProgress().SetOneTimePopupsSeen(seen);
    userData->SyncWithServer();
    PopupBase::ClosePU();
}

}  // namespace Corvex::Zuzivaz
