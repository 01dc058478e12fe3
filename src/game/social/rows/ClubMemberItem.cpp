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

template <class Record>
Record About(const std::string& userId) {
    Record data;
    data.SetClubId(GetClubs().GetClubId());
    data.SetTargetUserId(userId);
    return data;
}

// Stores the club's new data from a response of the server, unless the player has left the club since the request.
void TakeResponse(const Clubs::PrivateClubProfile& club) {
    if (GetClubs().GetClubId() == club.clubId) GetClubs().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
}

}  // namespace

// --- Members

void ClubMemberItem::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    AUTHORED(fields, sortingTerm, seeProfileButton, promoteButton, demoteButton, kickButton, adminPanel);
}

void ClubMemberItem::OnCreate() {
    RankedUserItem::OnCreate();
    seeProfileButton->clicked.Add(*this, [this] { ShowFacebookProfile(userProfile); });
    promoteButton->SetYieldListener([this] { return PromoteTo(ClubMemberState::coleader); }, true);
    demoteButton->SetYieldListener([this] { return PromoteTo(ClubMemberState::member); }, true);
    kickButton->SetYieldListener([this] { return OnKickButtonPressed(); }, true);
}

void ClubMemberItem::SetMemberProfile(const ClubMemberProfile& memberProfile, int newRankIndex, SortingTypes newSortingType) {
    sortingType = newSortingType;
    SetUserProfile(memberProfile, newRankIndex);
}

bool ClubMemberItem::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    sortingTerm->SetText(GetSortingTerm());
    UpdateUserRank();
    return true;
}

std::string ClubMemberItem::GetSortingTerm() const {
    const auto label = [](const char* key, const auto& value) { return fmt::format("{}: {}", Translate(key), value); };
    switch (sortingType) {
        case SortingTypes::Score7Days: return label("club_sort_levels7days", userProfile.weeklyLevels);
        case SortingTypes::Helps7Days: return label("club_sort_helps7days", userProfile.weeklyDonations);
        case SortingTypes::LastOnline:
            return label("club_sort_lastOnline", Extension::Int64Extension::AsTimeAgo(userProfile.lastUpdateAt));
        default: return label("club_sort_levels", userProfile.maxEngagedLevel + userProfile.eocLevelIndex);
    }
}

// Updates the icon for the member's role, and the buttons that the player's own role allows.
void ClubMemberItem::UpdateUserRank() {
    const ClubMemberState target = userProfile.state, mine = GetClubs().GetMyUserRole();
    const std::string icon =
        target == ClubMemberState::leader     ? SpriteAssetExtensions::AsRichTextString(SpriteAsset::ClubLeader)
        : target == ClubMemberState::coleader ? SpriteAssetExtensions::AsRichTextString(SpriteAsset::ClubColeader)
                                              : "";
    nameText->SetText(icon + Engine::Text::Escape(GetClubs().GetUserName(userProfile)));

    const bool isOther = !IsMine() && userProfile.clubId == GetClubs().GetClubId();
    const bool isBelowMe = isOther && Leads(mine) && !Leads(target);
    const bool isMyDeputy = isOther && mine == ClubMemberState::leader && target == ClubMemberState::coleader;
    kickButton->GetObject().SetActive(isBelowMe || (isOther && mine == ClubMemberState::leader));
    promoteButton->GetObject().SetActive(isBelowMe);
    demoteButton->GetObject().SetActive(isMyDeputy);
}

void ClubMemberItem::OnInfoButtonTriggered() {
    if (IsMine() || !GetClubs().IsLeader()) return ShowFacebookProfile(userProfile);
    adminButtonSelected(*this);
}

void ClubMemberItem::DoShowAdminPanel(bool doShow) {
    if (adminPanel) adminPanel->SetActive(doShow);
}

Engine::Routine ClubMemberItem::OnKickButtonPressed() {
    const auto self = Engine::Handle(this);
    const auto call = DataFramework::Get<AWSCognitoLambda>()->KickUser(
        userProfile.userId, {.onResult =
                                 [self, userId = userProfile.userId](const Clubs::PrivateClubProfile& club) {
                                     TakeResponse(club);
                                     if (self) self->kickButtonSelected(*self);
                                     DataFramework::Get<AnalyticsDataDispatcher>()->FireClubLeft(About<AnalyticsClubData>(userId));
                                 },
                             .onFailure = ClubPage::HandleClubsApiError});
    co_await CloudFrountRequestExtension::Wait(call);
}

Engine::Routine ClubMemberItem::PromoteTo(ClubMemberState newState) {
    const auto self = Engine::Handle(this);
    const auto call = DataFramework::Get<AWSCognitoLambda>()->PromoteUser(
        userProfile.userId, newState,
        {.onResult =
             [self, newState, userId = userProfile.userId](const Clubs::PrivateClubProfile& club) {
                 if (self) {
                     self->userProfile.state = newState;
                     self->UpdateUserRank();
                 }
                 TakeResponse(club);
                 auto data = About<AnalyticsClubPromotionData>(userId);
                 data.SetNewMemberState(std::string(Engine::ToName(newState)));
                 DataFramework::Get<AnalyticsDataDispatcher>()->FireClubPromoted(data);
             },
         .onFailure = ClubPage::HandleClubsApiError});
    co_await CloudFrountRequestExtension::Wait(call);
    if (self) DoShowAdminPanel(false);
}

// --- Join requests

void InviteRequestItem::Describe(Engine::Fields& fields) {
    UserItem::Describe(fields);
    AUTHORED(fields, weeklyDonationsText, inviteMessageText, acceptButton, rejectButton);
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
                     DataFramework::Get<AnalyticsDataDispatcher>()->FireClubJoined(About<AnalyticsClubData>(userId));
                 }
                 if (self) self->inviteAction(*self, action);
             },
         .onFailure =
             [self](const ComposedErrorCode& failure) {
                 if (self) self->ChangeButtonsLockStatus(false);
                 ClubPage::HandleClubsApiError(failure);
             }});
    co_await CloudFrountRequestExtension::Wait(call);
}

}  // namespace Corvex::Zuzivaz
