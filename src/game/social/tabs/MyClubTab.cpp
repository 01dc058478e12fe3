#include "game/social/tabs/MyClubTab.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/extensions/Translation.h"
#include "game/social/ClubPage.h"
#include "game/social/tabs/ChatTab.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace Clubs;

REGISTER_COMPONENT(MyClubTab)

namespace {

struct SortingOption {
    const char* label;
    std::int64_t (*getKey)(const ClubMemberProfile& member);   // members are sorted by this value, highest first
};
constexpr SortingOption sortingOptions[] = {
    {"club_sort_levels",
     [](const ClubMemberProfile& member) -> std::int64_t { return member.maxEngagedLevel + member.eocLevelIndex; }},
    {"club_sort_levels7days", [](const ClubMemberProfile& member) -> std::int64_t { return member.weeklyLevels; }},
    {"club_sort_helps7days", [](const ClubMemberProfile& member) -> std::int64_t { return member.weeklyDonations; }},
    {"club_sort_lastOnline", [](const ClubMemberProfile& member) { return member.lastUpdateAt; }},
};

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

std::vector<ClubInviteRequest> GetJoinRequests(const PrivateClubProfile& club) {
    auto pending = club.inviteRequests;
    std::erase_if(pending, [](const ClubInviteRequest& request) { return request.state != ClubInviteRequestState::pending; });
    return pending;
}

}  // namespace

int CountJoinRequests() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    return club && GetClubs().IsLeader() ? static_cast<int>(GetJoinRequests(*club).size()) : 0;
}

void MyClubTab::Describe(Engine::Fields& fields) {
    ClubTab::Describe(fields);
    LIST_FIELDS(fields, myClubItem, clubMemberItemTemplate, inviteRequestItemTemplate, loadingSpinner, noJoinRequestsGO,
                sortByButton, sortByText, onlineText, joinRequestsIndicator, myClubScrollView, joinRequestsScrollView);
    fields("showInviteRequestsToggle", joinRequestsToggle);
}

void MyClubTab::OnCreate() {
    ClubTab::OnCreate();
    GetClubs().clubInfoUpdated.Add(this, &MyClubTab::OnClubInfoUpdated);
    sortByButton->clicked.Add(this, &MyClubTab::OnSortByButtonClicked);
    joinRequestsToggle->changed.Add(*this, [this](bool isOn) {
        ShowRequestsInsteadOfMembers(isOn);
        RequestClub();
    });
}

void MyClubTab::Show() {
    isShown = true;
    sortByText->SetText(Translate(sortingOptions[static_cast<int>(sorting)].label));
    ShowMembers();   // and not the requests to join, which the player may have opened the last time
    if (selectedMember) selectedMember->ShowAdminPanel(false);   // may still be open, with the button that removes the member
    RebuildView();   // fills the list with what the game already knows
    RequestClub();   // gets newer data from the server
}

void MyClubTab::Hide() { isShown = false; }

void MyClubTab::OnClubInfoUpdated() {
    if (isShown) RebuildView();
}

// Sorts the members by the next value in the list of options. After the last one, the first one follows.
void MyClubTab::OnSortByButtonClicked() {
    sorting = static_cast<SortingTypes>((static_cast<int>(sorting) + 1) % std::ssize(sortingOptions));
    sortByText->SetText(Translate(sortingOptions[static_cast<int>(sorting)].label));
    RebuildView();
    myClubScrollView->ScrollToTop();   // shows the members who are first in the new order
}

// The page has two lists in the same place: the club's members, and players who want to join.
void MyClubTab::ShowRequestsInsteadOfMembers(bool areRequestsShown) {
    isShowingJoinRequests = areRequestsShown;
    noJoinRequestsGO->SetActive(false);   // RebuildView() shows this text if there are no requests
    myClubScrollView->SetActive(!areRequestsShown);
    sortByButton->GetObject().SetActive(!areRequestsShown);
    joinRequestsScrollView->SetActive(areRequestsShown);
    joinRequestsToggle->SetOnWithoutNotify(areRequestsShown);
}

// Asks the server for the club's latest data. An event then calls OnClubInfoUpdated(), which shows the data.
void MyClubTab::RequestClub() {
    loadingSpinner->SetActive(isShowingJoinRequests ? joinRequestItems.empty() : currentClubMemberItems.empty());
    const auto onFailure = [this, self = Engine::Handle(this)](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        if (self) OnClubInfoUpdated();   // shows the last known data
    };
    GetClubs().RequestUpdate(onFailure);
}

// --- The lists

// Shows the members of the player's club. Leaders can switch to another list, with players who have asked to join the club.
void MyClubTab::RebuildView() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club) return;
    myClubItem->SetClubProfile(club, {.hasInfoButton = true, .hasScore = true});
    onlineText->SetText(GetOnlineText(*club));
    const int joinRequestCount = CountJoinRequests();   // 0 if the player isn't a leader
    const bool hasCountChanged = joinRequestsIndicator->GetCurrentAmount() != joinRequestCount;
    if (hasCountChanged) joinRequestsIndicator->SetAmount(joinRequestCount, /*skipAnimation=*/false);   // always plays an animation

    const bool isLeader = GetClubs().IsLeader();
    const bool isClubClosed = !club->clubData.clubIsPublic;   // players can join a public club without asking
    const bool canSeeRequests = isLeader && isClubClosed;
    const bool showsRequests = canSeeRequests && joinRequestsToggle->IsOn();
    // The player may have opened the club for everybody, or may not be a leader any more.
    if (!showsRequests && isShowingJoinRequests) ShowMembers();
    joinRequestsToggle->SetInteractable(isLeader);
    joinRequestsToggle->GetObject().SetActive(canSeeRequests);
    const auto joinRequests = GetJoinRequests(*club);
    noJoinRequestsGO->SetActive(showsRequests && joinRequests.empty());
    if (showsRequests) {
        RebuildRequests(joinRequests);
    } else {
        RebuildMembers(*club);
    }
    loadingSpinner->SetActive(false);
}

// Shows the members as a ranking, in the order that the player has chosen. The player's own row is always visible.
void MyClubTab::RebuildMembers(const PrivateClubProfile& club) {
    auto members = club.clubMembers;
    std::erase_if(members, [](const ClubMemberProfile& member) { return member.userId.empty(); });   // invalid data
    std::ranges::stable_sort(members, std::greater(), sortingOptions[static_cast<int>(sorting)].getKey);
    const auto show = [this](ClubMemberItem& item, const ClubMemberProfile& member, int rank) {
        item.SetMemberProfile(member, rank, sorting);
        item.adminButtonSelected.Clear();
        item.adminButtonSelected.Add(*this, [this](ClubMemberItem& selected) { SelectMember(selected); });
    };
    myClubScrollView->GenerateItems(members, currentClubMemberItems, clubMemberItemTemplate, show, /*lockMyItem=*/true);
}

// Shows the players who want to join. Those with the most stars come first.
void MyClubTab::RebuildRequests(std::vector<ClubInviteRequest> requests) {
    std::ranges::stable_sort(requests, std::greater(),
                             [](const ClubInviteRequest& request) { return request.userProfile.goldenStarCount; });
    const auto show = [this](InviteRequestItem& item, const ClubInviteRequest& request, int) {
        item.SetInviteRequest(request);
        item.inviteAction.Clear();
        item.inviteAction.Add(*this, [this](InviteRequestItem& handled, ClubInviteRequestAction action) {
            OnInviteAction(handled.GetInviteRequest(), action);
        });
    };
    joinRequestsScrollView->GenerateItems(requests, joinRequestItems, inviteRequestItemTemplate, show, /*lockMyItem=*/false);
}

// --- Actions of leaders

void MyClubTab::SelectMember(ClubMemberItem& item) {
    const bool wasOpen = item.IsAdminPanelShown();
    if (selectedMember) selectedMember->ShowAdminPanel(false);
    selectedMember = item;
    item.ShowAdminPanel(!wasOpen);
}

// Called when the player has accepted or rejected somebody who wants to join. Updates the lists at once, and then requests the
// club's latest data.
void MyClubTab::OnInviteAction(const ClubInviteRequest& request, ClubInviteRequestAction action) {
    // Captures a copy of `request`, because ChangeClub() destroys the row that contains the original.
    GetClubs().ChangeClub([=](PrivateClubProfile& club) {
        std::erase_if(club.inviteRequests, [&](const ClubInviteRequest& each) { return each.requestId == request.requestId; });
        if (action != ClubInviteRequestAction::accept) return;
        ++club.clubMembersCount;
        ClubMemberProfile& member = club.clubMembers.emplace_back();
        static_cast<FacebookUserProfile&>(member) = request.userProfile;
        member.userId = request.cognitoId;
        member.clubId = club.clubId;
        member.state = ClubMemberState::member;
    });
    RequestClub();
}

}  // namespace Corvex::Zuzivaz
