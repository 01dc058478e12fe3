#include "game/social/ClubPopups.h"

#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

void ShowClubPopup(std::string_view type, const PopupData& data) {
    auto& popups = Popup::PopupManager::GetInstance();
    popups.ShowPopup(popups.TakePopup(type), Popup::OpenFlags::None, data);
}

CommandLibrary::CommandDelegate ShowClubPopupAndWait(std::string_view type, const PopupData& data) {
    auto& popups = Popup::PopupManager::GetInstance();
    return popups.ShowPopupAndWait(popups.TakePopup(type), data);
}

void ShowClubInfo(std::shared_ptr<const Clubs::BasicClubProfile> club) {
    ClubInfoPopupData data;
    data.clubProfile = std::move(club);
    ShowClubPopup("PopupClubInfo", data);
}

}  // namespace Corvex::Zuzivaz
