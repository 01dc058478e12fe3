#include "game/popups/framework/OneTimePopupBase.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

// Refuses to open, without an error message, if the player has seen this popup before.
ErrorType OneTimePopupBase::CheckOpenConditions(const PopupData& data) {
    GenerateUniqueId(data);   // sets uniqueId
    Assertions::Assert::IsFalse(uniqueId.empty(), "a one-time popup has no unique ID");
    const bool isSeen = GetPlayer().GetProgress().AlreadySeenOneTimePopup(uniqueId);
    return isSeen ? ErrorType::Silent : PopupBase::CheckOpenConditions(data);
}

// Saves that the player has seen the popup, so that it never opens again, on any of their phones.
void OneTimePopupBase::ClosePopup() {
    if (Popup::PopupManager::IsClosing()) return;   // a second tap must not save it twice
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    auto seen = userData->GetProgress().GetOneTimePopupsSeen();
    seen.push_back(uniqueId);
    userData->GetProgress().SetOneTimePopupsSeen(seen);
    userData->SyncWithServer();
    PopupBase::ClosePopup();
}

}  // namespace Corvex::Zuzivaz
