#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/text/Text.h"
#include "game/social/rows/ClubItems.h"
#include "game/social/rows/ClubMemberItem.h"
#include "game/social/tabs/ClubTabs.h"
#include "game/widgets/buttons/Indicator.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Shows the members as a ranking. Leaders can also see the players who want to join.
class MyClubTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::MyClub; }
    void Show() override;
    void Hide() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnClubInfoUpdated();
    void OnSortByButtonClicked();
    void ShowMembers() { ShowRequestsInsteadOfMembers(false); }
    void ShowRequestsInsteadOfMembers(bool areRequestsShown);
    void RequestClub();

    void RebuildView();
    void RebuildMembers(const Clubs::PrivateClubProfile& club);
    void RebuildRequests(std::vector<Clubs::ClubInviteRequest> requests);
    // Opens the admin panel of a member, or closes it if it was open.
    void SelectMember(ClubMemberItem& item);
    void OnInviteAction(const Clubs::ClubInviteRequest& request, Clubs::ClubInviteRequestAction action);

    Engine::Handle<ClubInfoItem> myClubItem;
    Engine::Handle<ClubMemberItem> clubMemberItemTemplate;
    Engine::Handle<InviteRequestItem> inviteRequestItemTemplate;
    Engine::Handle<Engine::SceneObject> loadingSpinner, noJoinRequestsGO;
    Engine::Handle<Engine::Toggle> joinRequestsToggle;
    Engine::Handle<Engine::Button> sortByButton;
    Engine::Handle<Engine::Text> sortByText, onlineText;
    Engine::Handle<UI::Indicator> joinRequestsIndicator;
    Engine::Handle<UI::ScrollView> myClubScrollView, joinRequestsScrollView;

    UI::ScrollView::Rows<ClubMemberItem> currentClubMemberItems;
    UI::ScrollView::Rows<InviteRequestItem> joinRequestItems;
    Engine::Handle<ClubMemberItem> selectedMember;   // the member whose admin panel was opened last
    bool isShown = false;                            // true while the player sees this tab; the lists aren't built at other times
    bool isShowingJoinRequests = false;
    SortingTypes sorting = SortingTypes::Score;
};

int CountJoinRequests();   // 0 if the player isn't a leader

}  // namespace Corvex::Zuzivaz
