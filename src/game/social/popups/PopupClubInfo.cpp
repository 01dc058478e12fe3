#include "game/social/popups/PopupClubInfo.h"

#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/social/ClubPage.h"
#include "game/social/form/FormFields.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/PurchaseGuard.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsClubData;
using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using Clubs::BasicClubProfile;
using CommandLibrary::Commands;

REGISTER_COMPONENT(ClubInfoValue)
REGISTER_COMPONENT(PopupClubInfo)

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

std::string GetRegionName(Clubs::ClubRegion region) {
    const auto names = GetRegionNames();
    const auto index = static_cast<std::size_t>(region);
    Assertions::Assert::IsTrue(index < names.size(), "region");
    return index < names.size() ? names[index] : "";
}

// Tells the server that the player leaves their club. Returns the request, so that the caller can wait for the response.
std::shared_ptr<const CloudFrontRequest> LeaveClub() {
    const auto onResult = [clubId = GetClubs().GetClubId()] {
        GetClubs().HandleNewUsersClub(nullptr);   // null means that the player has no club
        DataFramework::Get<AnalyticsDataDispatcher>()->FireClubLeft(AnalyticsClubData().SetClubId(clubId));
    };
    const auto onFailure = [](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        GetClubs().RefreshNow();   // asks the server for the player's club: they may have left it, although the response was lost
    };
    return DataFramework::Get<AWSCognitoLambda>()->LeaveClub({.onResult = onResult, .onFailure = onFailure});
}

}  // namespace

void ClubInfoValue::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, titleText, valueText); }

void PopupClubInfo::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, clubInfoItem, scoreInfo, membersInfo, countryInfo, levelRequiredInfo, statusInfo, weeklyDonationsInfo,
                clubMottoText, joinButtonText, editButton, leaveButton, joinButton);
}

void PopupClubInfo::OnCreate() {
    PopupBase::OnCreate();
    editButton->clicked.Add(this, &PopupClubInfo::OnEditButtonPressed);
    leaveButton->SetYieldListener([this] { return OnLeaveButtonPressed(); }, /*unlockAfterAction=*/true);
    joinButton->SetYieldListener([this] { return OnJoinButtonPressed(); }, /*unlockAfterAction=*/true);
    GetClubs().clubInfoUpdated.Add(this, &PopupClubInfo::OnClubInfoUpdated);
}

void PopupClubInfo::UpdatePopup(const PopupData& newData) {
    data = Expect<ClubInfoPopupData>(newData);
    if (data && data->clubProfile) ShowClub();
}

void PopupClubInfo::OnLeaving() {
    PopupBase::OnLeaving();
    if (data && data->joinProcessEnded) data->joinProcessEnded(false);
}

// Updates the popup when the data about the player's club has changed, for example because the player was removed from it.
void PopupClubInfo::OnClubInfoUpdated() {
    if (!data || !data->clubProfile) return;
    if (data->clubProfile->IsMine()) data->clubProfile = GetClubs().GetClubProfile();
    ShowClub();
}

// --- Contents

// Shows the latest data of the club. Also called when a leader has changed it, or when the player has joined.
void PopupClubInfo::ShowClub() {
    const BasicClubProfile& club = *data->clubProfile;
    clubInfoItem->SetClubProfile(data->clubProfile);
    const std::string& motto = club.clubData.clubMotto;
    clubMottoText->SetPlainText(Engine::Trim(motto).empty() ? Translate("club_update_motto") : motto);
    ShowValues(club);
    ShowButtons(club);
}

// Fills the table that describes the club to the player: its score, how many members it has, who can join, and so on.
void PopupClubInfo::ShowValues(const BasicClubProfile& club) {
    scoreInfo->SetValue(Extension::StringExtensions::AsGoldString(club.clubScore));   // writes large numbers as 12 345
    membersInfo->SetValue(fmt::format("{}/{}", club.clubMembersCount, club.clubMaxMembers));
    countryInfo->SetValue(GetRegionName(club.clubData.clubRegion));
    // Players see level numbers, which are higher than the index by 1. The sum has 64 bits, because the index can be INT_MAX.
    const std::int64_t requiredLevelNumber = std::int64_t{club.clubData.clubMinLevelIndex} + 1;
    levelRequiredInfo->SetValue(std::to_string(requiredLevelNumber));
    statusInfo->SetValue(Translate(club.clubData.clubIsPublic ? "pu_club_public" : "pu_club_private"));
    weeklyDonationsInfo->SetValue(std::to_string(club.clubWeeklyDonations));   // lives that members have sent this week
}

// Shows the buttons that the player can use: members can leave, leaders can also edit the club, and everybody else can join it or
// ask to join.
void PopupClubInfo::ShowButtons(const BasicClubProfile& club) {
    const bool isMine = club.IsMine();
    editButton->GetObject().SetActive(isMine && GetClubs().IsLeader());
    leaveButton->GetObject().SetActive(isMine);
    joinButton->GetObject().SetActive(!isMine);
    joinButtonText->SetText(Translate(club.clubData.clubIsPublic ? "club_join" : "club_request"));
    const bool isFarEnoughForClub = GetPlayer().GetProgress().GetMaxEngagedLevel() >= club.clubData.clubMinLevelIndex;
    const bool canUseClubs = GetClubs().HasClubsAccess();   // the game only offers clubs from a certain level on
    joinButton->SetLock(!isFarEnoughForClub || !canUseClubs);
}

// --- Buttons

// Opens the form for the club's data. When the player has saved the club, OnClubInfoUpdated() shows the new data.
void PopupClubInfo::OnEditButtonPressed() {
    EditClubPopupData edit;
    edit.clubData = data->clubProfile->clubData;
    ShowClubPopup("PopupEditClub", edit);
}

// Called when the player wants to leave their club, which this popup shows. Asks them whether they are sure. The popup closes when
// the server has responded.
Engine::Routine PopupClubInfo::OnLeaveButtonPressed() {
    const auto self = Engine::Handle(this);
    const auto answer = std::make_shared<std::optional<bool>>();   // empty until the player has answered the question
    YesNoData question;
    question.locaIdHeader = "pu_message_info";
    question.locaIdText = "pu_club_leavingQuestion";
    question.isLoss = true;   // makes "No" the green button
    Ask(std::move(question), [answer](bool isYes) { *answer = isYes; });
    co_await Engine::Until{[answer] { return answer->has_value(); }};
    const bool wantsToLeave = answer->value();
    if (!wantsToLeave) co_return;
    co_await CloudFrountRequestExtension::Wait(LeaveClub());
    if (self) ClosePopup();
}

// Joins the club, or asks for admission if it is closed. The popup closes when the player has become a member.
Engine::Routine PopupClubInfo::OnJoinButtonPressed() {
    if (!PurchaseGuard::IsTapIntended()) co_return;   // the player is still tapping on what was here before the popup opened
    const auto onJoined = [self = Engine::Handle(this)](const ClubSettings::Club&) {
        if (self) self->ClosePopup();
    };
    co_await Commands::WaitTillFinished(GetClubs().TryToJoinClub(data->clubProfile, onJoined, data->joinProcessEnded));
}

}  // namespace Corvex::Zuzivaz
