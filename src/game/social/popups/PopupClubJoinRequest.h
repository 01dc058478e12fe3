#pragma once

#include "engine/ui/InputField.h"
#include "game/social/ClubPopups.h"
#include "game/social/popups/ClubPopup.h"
#include "game/social/rows/ClubItems.h"

namespace Corvex::Zuzivaz {

// Lets the player ask to join a closed club, with an optional message.
class PopupClubJoinRequest : public ClubPopup {
public:
    void OnLeaving() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    static constexpr const char* InviteSentLocTag = "club_invite_sent";
    static constexpr const char* DefaultMessageLocTag = "club_invite_default_message";

    Engine::Routine OnAcceptButtonPressed();
    void OnSent();

    Engine::Handle<ClubInfoItem> clubInfoItem;
    Engine::Handle<Engine::InputField> messageField;
    Engine::Handle<UI::YieldButton> acceptButton;
    std::shared_ptr<ClubJoinRequestPopupData> data;   // a new object each time the popup opens
};

}  // namespace Corvex::Zuzivaz
