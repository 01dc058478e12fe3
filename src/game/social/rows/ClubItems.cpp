#include "game/social/rows/ClubItems.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"
#include "game/social/ClubPopups.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Clubs::BasicClubProfile;
using Extension::StringExtensions;

REGISTER_COMPONENT(ClubInfoItem)
REGISTER_COMPONENT(ClubItem)
REGISTER_COMPONENT(JoinClubItem)

namespace {

constexpr int otherClubStyle = 0, ownClubStyle = 1;   // styles of the TextColorOverriders in a ranking

std::string CountMembers(const BasicClubProfile& club) { return fmt::format("{}/{}", club.clubMembersCount, club.clubMaxMembers); }

template <class Value>
std::string Label(const char* key, const Value& value) { return Translate("club_named_value", Translate(key), value); }

}  // namespace

// --- Club header

void ClubInfoItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, clubBadge, nameText, scoreText, leagueText, infoButton);
}

// Shows a club's badge and name, and what else `options` ask for.
void ClubInfoItem::SetClubProfile(SharedClub newClub, Options options) {
    clubProfile = std::move(newClub);
    clubBadge->SetClubProfile(clubProfile.get(), /*canShowLaurelWreath=*/true);
    nameText->SetPlainText(clubProfile->clubData.clubName);
    infoButton->clicked.Remove(infoListener);   // the one for the previous club
    infoListener = 0;
    if (options.hasInfoButton) infoListener = infoButton->clicked.Add(*this, [this] { OnInfoButtonTriggered(); });
    scoreText->SetText(options.hasScore ? Label("club_score", StringExtensions::AsGoldString(clubProfile->clubScore)) : "");
    if (leagueText) leagueText->GetObject().SetActive(options.hasLeague);
}

void ClubInfoItem::OnInfoButtonTriggered() { ShowClubInfo(clubProfile); }

// --- Rankings

void ClubItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, rankBadge, clubBadge, nameText, scoreText, membersText, infoButton, backgroundGO, textColorOverriders);
}

void ClubItem::OnCreate() {
    Assertions::Assert::IsFalse(textColorOverriders.empty(), "textColorOverriders");
    infoButton->clicked.Add(*this, [this] { ShowClubInfo(clubProfile); });
}

// Shows a club with its rank. The player's own club has a background and other colors.
void ClubItem::SetClubProfile(SharedClub newClub, int rankIndex) {
    clubProfile = std::move(newClub);
    const bool isMine = clubProfile->IsMine();
    backgroundGO->SetActive(isMine);
    for (const auto& text : textColorOverriders) text->SetStyle(isMine ? ownClubStyle : otherClubStyle);
    membersText->SetText(CountMembers(*clubProfile));
    rankBadge->SetRank(rankIndex, /*showNegativeRank=*/false);   // shows "--" if the club has no rank, which a negative index means
    clubBadge->SetClubProfile(clubProfile.get(), /*canShowLaurelWreath=*/true);
    nameText->SetPlainText(clubProfile->clubData.clubName);
    scoreText->SetText(StringExtensions::AsGoldString(clubProfile->clubScore));
}

// --- Clubs to join

void JoinClubItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, clubBadge, nameText, membersText, donationsText, requiredLevelText, joinButtonText, joinButton, infoButton);
}

void JoinClubItem::OnCreate() {
    joinButton->SetYieldListener([this] { return OnJoinButtonPressed(); }, /*unlockAfterAction=*/true);
    infoButton->clicked.Add(*this, [this] { ShowClubInfo(clubProfile); });
}

// Shows a club with what new members need and get: free places, the required level, and how often its members help each other.
void JoinClubItem::SetClubProfile(const BasicClubProfile& newClub) {
    const std::int64_t requiredLevel = std::int64_t{newClub.clubData.clubMinLevelIndex} + 1;   // the index may be INT_MAX
    clubProfile = std::make_shared<BasicClubProfile>(newClub);
    clubBadge->SetClubProfile(clubProfile.get(), /*canShowLaurelWreath=*/true);
    nameText->SetPlainText(clubProfile->clubData.clubName);
    membersText->SetText(CountMembers(*clubProfile));
    donationsText->SetText(Label("pu_club_info_helps", clubProfile->clubWeeklyDonations));
    requiredLevelText->SetText(Label("club_update_level_required", requiredLevel));
    joinButtonText->SetText(Translate(clubProfile->clubData.clubIsPublic ? "club_join" : "club_request"));
    RefreshButtons();
}

void JoinClubItem::SetCanJoinClub(bool canJoin) {
    canJoinClub = canJoin;
    RefreshButtons();
}

// Locks both buttons while the player is joining a club from the list. The button for joining is also locked if the player hasn't
// reached the level that the club requires, or the one from which the game offers clubs.
void JoinClubItem::RefreshButtons() {
    infoButton->SetInteractable(canJoinClub);
    const bool isFarEnoughForClub =
        clubProfile && GetPlayer().GetProgress().GetMaxEngagedLevel() >= clubProfile->clubData.clubMinLevelIndex;
    const bool canUseClubs = GetPlayer().GetSettings().GetClubSettings().HasClubsAccess();
    joinButton->SetLock(!canJoinClub || !isFarEnoughForClub || !canUseClubs);
}

// Joins the club, or asks for admission if it is closed. Tells the list when this begins and ends, so that the player can't join a
// second club meanwhile.
Engine::Routine JoinClubItem::OnJoinButtonPressed() {
    joinPressed();
    const auto self = Engine::Handle(this);
    const auto hasReportedEnd = std::make_shared<bool>(false);
    const auto reportEnd = [self, hasReportedEnd](bool succeeded) {
        *hasReportedEnd = true;
        if (self) self->joinProcessEnded(succeeded);
    };
    co_await CommandLibrary::Commands::WaitTillFinished(
        GetPlayer().GetSettings().GetClubSettings().TryToJoinClub(clubProfile, {}, reportEnd));
    const bool wasRefusedAtOnce = !*hasReportedEnd;   // the game hasn't asked the server, and hasn't called reportEnd()
    if (wasRefusedAtOnce) reportEnd(/*succeeded=*/false);
}

}  // namespace Corvex::Zuzivaz
