#pragma once

#include "game/social/ClubPopups.h"
#include "game/social/popups/ClubPopup.h"
#include "game/social/rows/ClubItems.h"

namespace Corvex::Zuzivaz {

// A value with a title above it.
class ClubInfoValue : public Engine::Component {
public:
    void SetTitle(const std::string& title) { titleText->SetText(title); }
    void SetValue(const std::string& value) { valueText->SetText(value); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> titleText, valueText;
};

// Shows a club. The player can join or leave it here. Leaders can also edit it.
class PopupClubInfo : public ClubPopup {
public:
    void OnLeaving() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnClubInfoUpdated();
    void ShowClub();
    void ShowValues(const Clubs::BasicClubProfile& club);
    void ShowButtons(const Clubs::BasicClubProfile& club);
    void OnEditButtonPressed();
    Engine::Routine OnLeaveButtonPressed();
    Engine::Routine OnJoinButtonPressed();

    Engine::Handle<ClubInfoItem> clubInfoItem;
    Engine::Handle<ClubInfoValue> scoreInfo, membersInfo, countryInfo, levelRequiredInfo, statusInfo, weeklyDonationsInfo;
    Engine::Handle<Engine::Text> clubMottoText, joinButtonText;
    Engine::Handle<Engine::Button> editButton;
    Engine::Handle<UI::YieldButton> leaveButton, joinButton;
    std::shared_ptr<ClubInfoPopupData> data;
};

}  // namespace Corvex::Zuzivaz
