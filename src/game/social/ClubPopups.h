#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "game/backend/records/ClubRecords.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class UpdateClubBehaviour;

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

struct EditClubPopupData : PopupDataBase {   // PopupEditClub
    Clubs::ClubData clubData;
    std::function<void(const Clubs::BasicClubProfile& club)> updateClubPU;   // once it has changed
};

struct ClubBadgeSelectionData : PopupDataBase {   // PopupClubBadgeSelection
    Engine::Handle<UpdateClubBehaviour> updateClubBehaviour;
    int badgeId = 0;
};

struct CountrySelectionData : PopupDataBase {   // PopupCountrySelection
    std::function<void(const std::string& countryCode)> countrySelected;
};

void ShowClubPopup(std::string_view type, const PopupData& data);
CommandLibrary::CommandDelegate ShowClubPopupAndWait(std::string_view type, const PopupData& data);   // until it has gone
void ShowClubInfo(std::shared_ptr<const Clubs::BasicClubProfile> club);

}  // namespace Corvex::Zuzivaz
