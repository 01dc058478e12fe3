#pragma once

#include "game/backend/records/ClubRecords.h"
#include "game/popups/profile/UserItem.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

enum class SortingTypes { Score, Score7Days, Helps7Days, LastOnline };

// A member of the club, with buttons for leaders.
class ClubMemberItem : public RankedUserItem<Clubs::ClubMemberProfile> {
public:
    void SetMemberProfile(const Clubs::ClubMemberProfile& memberProfile, int newRankIndex, SortingTypes newSortingType);
    void ShowAdminPanel(bool isShown);
    bool IsAdminPanelShown() const { return adminPanel && adminPanel->IsActiveSelf(); }
    bool RefreshUserProfile() override;
    void OnInfoButtonTriggered() override;

    Engine::Event<ClubMemberItem&> adminButtonSelected;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void UpdateUserRank();
    std::string GetSortingTerm() const;
    Engine::Routine OnKickButtonPressed();
    Engine::Routine ChangeRole(Clubs::ClubMemberState newState);

    Engine::Handle<Engine::Text> sortingTerm;
    Engine::Handle<Engine::Button> seeProfileButton;
    Engine::Handle<UI::YieldButton> promoteButton, demoteButton, kickButton;
    Engine::Handle<Engine::SceneObject> adminPanel;
    SortingTypes sortingType = SortingTypes::Score;
};

// A player who wants to join the club.
class InviteRequestItem : public UserItem<FacebookUserProfile> {
public:
    void SetInviteRequest(const Clubs::ClubInviteRequest& newRequest);
    const Clubs::ClubInviteRequest& GetInviteRequest() const { return inviteRequest; }
    bool RefreshUserProfile() override;
    void OnInfoButtonTriggered() override { ShowFacebookProfile(userProfile); }

    // Called after the server has handled the action.
    Engine::Event<InviteRequestItem&, Clubs::ClubInviteRequestAction> inviteAction;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Routine OnInvitationButtonPressed(Clubs::ClubInviteRequestAction action);
    void ChangeButtonsLockStatus(bool doLock);

    Engine::Handle<Engine::Text> weeklyDonationsText, inviteMessageText;
    Engine::Handle<UI::YieldButton> acceptButton, rejectButton;
    Clubs::ClubInviteRequest inviteRequest;
};

}  // namespace Corvex::Zuzivaz
