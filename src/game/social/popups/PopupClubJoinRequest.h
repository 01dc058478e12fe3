#pragma once

#include "engine/ui/InputField.h"
#include "game/social/ClubPopups.h"
#include "game/social/popups/ClubPopup.h"
#include "game/social/rows/ClubItems.h"

namespace Corvex::Zuzivaz {

// The player asks a closed club to take him, with a few words of his own if he likes.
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
    std::shared_ptr<ClubJoinRequestPopupData> data;   // another one each time it opens
};

}  // namespace Corvex::Zuzivaz
