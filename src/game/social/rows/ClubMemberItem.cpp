#include "game/social/rows/ClubMemberItem.h"

#include "engine/core/Clock.h"
#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/ClubPage.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Clubs::ClubInviteRequestAction;
using Clubs::ClubMemberProfile;
using Clubs::ClubMemberState;

REGISTER_COMPONENT(ClubMemberItem)
REGISTER_COMPONENT(InviteRequestItem)

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

bool Leads(ClubMemberState state) { return state == ClubMemberState::leader || state == ClubMemberState::coleader; }

// Returns a record for analytics about another member of the player's club.
template <class Record>
Record DescribeMember(const std::string& userId) {
    Record data;
    data.SetClubId(GetClubs().GetClubId());
    data.SetTargetUserId(userId);
    return data;
}

// Stores the club's new data from a response of the server.
void StoreClub(const Clubs::PrivateClubProfile& club) {
    GetClubs().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
}

}  // namespace

// --- Members

void ClubMemberItem::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    LIST_FIELDS(fields, sortingTerm, seeProfileButton, promoteButton, demoteButton, kickButton, adminPanel);
}

void ClubMemberItem::OnCreate() {
    RankedUserItem::OnCreate();
    seeProfileButton->clicked.Add(*this, [this] { ShowFacebookProfile(userProfile); });
    promoteButton->SetYieldListener([this] { return ChangeRole(ClubMemberState::coleader); }, /*unlockAfterAction=*/true);
    demoteButton->SetYieldListener([this] { return ChangeRole(ClubMemberState::member); }, /*unlockAfterAction=*/true);
    kickButton->SetYieldListener([this] { return OnKickButtonPressed(); }, /*unlockAfterAction=*/true);
}

void ClubMemberItem::SetMemberProfile(const ClubMemberProfile& memberProfile, int newRankIndex, SortingTypes newSortingType) {
    sortingType = newSortingType;
    SetUserProfile(memberProfile, newRankIndex);
}

// Returns false if the row has been destroyed.
bool ClubMemberItem::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    sortingTerm->SetText(GetSortingTerm());
    UpdateUserRank();
    return true;
}

// Returns the value by which the list of members is sorted, with its name.
std::string ClubMemberItem::GetSortingTerm() const {
    const auto label = [](const char* key, const auto& value) { return Translate("club_named_value", Translate(key), value); };
    switch (sortingType) {
        case SortingTypes::Score7Days: return label("club_sort_levels7days", userProfile.weeklyLevels);
        case SortingTypes::Helps7Days: return label("club_sort_helps7days", userProfile.weeklyDonations);
        case SortingTypes::LastOnline:
            return label("club_sort_lastOnline", Extension::Int64Extension::AsTimeAgo(userProfile.lastUpdateAt));
        default:
            // After the last city, players win the levels of the Lantern Festival (EOC: end of content). These count, too.
            return label("club_sort_levels", userProfile.maxEngagedLevel + userProfile.eocLevelIndex);
    }
}

// Updates the icon for the member's role, and the buttons that the player's own role allows. Leaders and co-leaders can promote and
// remove members. Only the leader can demote and remove co-leaders.
void ClubMemberItem::UpdateUserRank() {
    const ClubMemberState role = userProfile.state, ownRole = GetClubs().GetMyUserRole();
    const std::string icon =
        role == ClubMemberState::leader     ? SpriteAssetExtensions::AsRichTextString(SpriteAsset::ClubLeader)
        : role == ClubMemberState::coleader ? SpriteAssetExtensions::AsRichTextString(SpriteAsset::ClubColeader)
                                            : "";
    nameText->SetText(icon + Engine::Text::Escape(GetClubs().GetUserName(userProfile)));

    const bool isOther = !IsMine() && userProfile.clubId == GetClubs().GetClubId();
    const bool isPlayerLeader = ownRole == ClubMemberState::leader;
    const bool canPromote = isOther && Leads(ownRole) && !Leads(role);
    promoteButton->GetObject().SetActive(canPromote);
    demoteButton->GetObject().SetActive(isOther && isPlayerLeader && role == ClubMemberState::coleader);
    kickButton->GetObject().SetActive(canPromote || (isOther && isPlayerLeader));
}

void ClubMemberItem::OnInfoButtonTriggered() {
    if (IsMine() || !GetClubs().IsLeader()) return ShowFacebookProfile(userProfile);
    adminButtonSelected(*this);
}

void ClubMemberItem::ShowAdminPanel(bool isShown) {
    if (adminPanel) adminPanel->SetActive(isShown);
}

// Removes the member from the club.
Engine::Routine ClubMemberItem::OnKickButtonPressed() {
    const auto call = DataFramework::Get<AWSCognitoLambda>()->KickUser(
        userProfile.userId,
        {.onResult =
             [userId = userProfile.userId](const Clubs::PrivateClubProfile& club) {
                 StoreClub(club);
                 DataFramework::Get<AnalyticsDataDispatcher>()->FireClubLeft(DescribeMember<AnalyticsClubData>(userId));
             },
         .onFailure = ClubPage::HandleClubsApiError});
    co_await CloudFrountRequestExtension::Wait(call);   // the button that has started this function stays locked until it ends
}

// Gives the member another role in the club.
Engine::Routine ClubMemberItem::ChangeRole(ClubMemberState newState) {
    const auto self = Engine::Handle(this);
    const auto call = DataFramework::Get<AWSCognitoLambda>()->PromoteUser(
        userProfile.userId, newState,
        {.onResult =
             [self, newState, userId = userProfile.userId](const Clubs::PrivateClubProfile& club) {
                 if (self) {
                     self->userProfile.state = newState;
                     self->UpdateUserRank();
                 }
                 StoreClub(club);
                 auto data = DescribeMember<AnalyticsClubPromotionData>(userId);
                 data.SetNewMemberState(std::string(Engine::ToName(newState)));
                 DataFramework::Get<AnalyticsDataDispatcher>()->FireClubPromoted(data);
             },
         .onFailure = ClubPage::HandleClubsApiError});
    co_await CloudFrountRequestExtension::Wait(call);   // the button that has started this function stays locked until it ends
    if (self) ShowAdminPanel(false);
}

// --- Join requests

void InviteRequestItem::Describe(Engine::Fields& fields) {
    UserItem::Describe(fields);
    LIST_FIELDS(fields, weeklyDonationsText, inviteMessageText, acceptButton, rejectButton);
}

void InviteRequestItem::OnCreate() {
    UserItem::OnCreate();
    acceptButton->SetYieldListener([this] { return OnInvitationButtonPressed(ClubInviteRequestAction::accept); }, false);
    rejectButton->SetYieldListener([this] { return OnInvitationButtonPressed(ClubInviteRequestAction::reject); }, false);
}

void InviteRequestItem::SetInviteRequest(const Clubs::ClubInviteRequest& newRequest) {
    inviteRequest = newRequest;
    SetUserProfile(inviteRequest.userProfile);
}

// Shows the player who wants to join, and their message. Returns false if the row has been destroyed.
bool InviteRequestItem::RefreshUserProfile() {
    if (!UserItem::RefreshUserProfile()) return false;
    weeklyDonationsText->SetText("");
    const bool isBlank = Engine::Trim(inviteRequest.message).empty();
    inviteMessageText->SetPlainText(isBlank ? "" : "\"" + inviteRequest.message + "\"");
    return true;
}

void InviteRequestItem::ChangeButtonsLockStatus(bool doLock) {
    acceptButton->SetLock(doLock);
    rejectButton->SetLock(doLock);
}

// Accepts or rejects a player's request to join the club. If this fails, the request stays in the list.
Engine::Routine InviteRequestItem::OnInvitationButtonPressed(ClubInviteRequestAction action) {
    const auto self = Engine::Handle(this);
    ChangeButtonsLockStatus(true);
    const auto call = DataFramework::Get<AWSCognitoLambda>()->HandleInviteRequest(
        inviteRequest.requestId, action,
        {.onResult =
             [self, action, userId = inviteRequest.cognitoId] {
                 if (action == ClubInviteRequestAction::accept) {
                     DataFramework::Get<AnalyticsDataDispatcher>()->FireClubJoined(DescribeMember<AnalyticsClubData>(userId));
                 }
                 if (self) self->inviteAction(*self, action);
             },
         .onFailure =
             [self](const ComposedErrorCode& failure) {
                 if (self) self->ChangeButtonsLockStatus(false);
                 ClubPage::HandleClubsApiError(failure);
             }});
    co_await CloudFrountRequestExtension::Wait(call);   // the button that has started this function stays locked until it ends
}

}  // namespace Corvex::Zuzivaz
