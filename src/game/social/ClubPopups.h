#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "game/backend/records/ClubRecords.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class UpdateClubBehaviour;

// The parameters of the popups about clubs. ShowClubPopup() opens such a popup by the name of its class, so that callers
// don't have to include the class.

struct ClubInfoPopupData : PopupDataBase {   // for PopupClubInfo
    std::shared_ptr<const Clubs::BasicClubProfile> clubProfile;
    std::function<void(bool hasJoined)> joinProcessEnded;
};

struct ClubJoinRequestPopupData : PopupDataBase {   // for PopupClubJoinRequest
    std::shared_ptr<const Clubs::BasicClubProfile> clubProfile;
    std::function<void(bool succeeded)> joinProcessEnded;
};

struct ClubSearchFilterPopupData : PopupDataBase {   // for PopupClubSearchFilter
    std::function<void(const Clubs::SearchFilter& filter)> searchButtonClicked;
};

struct EditClubPopupData : PopupDataBase {   // for PopupEditClub
    Clubs::ClubData clubData;
};

struct ClubBadgeSelectionData : PopupDataBase {   // for PopupClubBadgeSelection
    Engine::Handle<UpdateClubBehaviour> updateClubBehaviour;
    int badgeId = 0;
};

struct CountrySelectionData : PopupDataBase {   // for PopupCountrySelection
    std::function<void(const std::string& countryCode)> countrySelected;
};

void ShowClubPopup(std::string_view type, const PopupData& data);
// The command ends when the popup has closed.
CommandLibrary::CommandDelegate ShowClubPopupAndWait(std::string_view type, const PopupData& data);
void ShowClubInfo(std::shared_ptr<const Clubs::BasicClubProfile> club);

}  // namespace Corvex::Zuzivaz
