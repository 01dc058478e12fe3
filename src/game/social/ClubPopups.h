#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "game/backend/records/ClubRecords.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/PopupData.h"

namespace Corvex::Zuzivaz {

// The popups around a club, and what each is opened with. Rows and tabs open them by their names.

struct ClubInfoPopupData : PopupDataBase {   // PopupClubInfo
    std::shared_ptr<const Clubs::BasicClubProfile> clubProfile;
    std::function<void(bool hasJoined)> joinProcessEnded;
};

struct ClubJoinRequestPopupData : PopupDataBase {   // PopupClubJoinRequest
    std::shared_ptr<const Clubs::BasicClubProfile> clubProfile;
    std::function<void(bool succeeded)> joinProcessEnded;
};

struct ClubSearchFilterPopupData : PopupDataBase {   // PopupClubSearchFilter
    std::function<void(const Clubs::SearchFilter& filter)> searchButtonClicked;
};

void ShowClubPopup(std::string_view type, const PopupData& data);   // nothing happens while there is no such popup
CommandLibrary::CommandDelegate ShowClubPopupAndWait(std::string_view type, const PopupData& data);   // until it has gone
void ShowClubInfo(std::shared_ptr<const Clubs::BasicClubProfile> club);

}  // namespace Corvex::Zuzivaz
