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

std::string CountMembers(const BasicClubProfile& club) { return fmt::format("{}/{}", club.clubMembersCount, club.clubMaxMembers); }

template <class Value>
std::string Label(const char* key, const Value& value) { return fmt::format("{}: {}", Translate(key), value); }

}  // namespace

// --- Club header

void ClubInfoItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, clubBadge, nameText, scoreText, leagueText, infoButton);
}

void ClubInfoItem::SetClubProfile(SharedClub newClub, bool showInfoButton, bool showScore, bool showLeague) {
    clubProfile = std::move(newClub);
    clubBadge->SetClubProfile(clubProfile.get(), true);
    if (!clubProfile) return;
    nameText->SetPlainText(clubProfile->clubData.clubName);
    infoButton->clicked.Remove(std::exchange(infoListener, 0));
    if (showInfoButton) infoListener = infoButton->clicked.Add(*this, [this] { OnInfoButtonTriggered(); });
    scoreText->SetText(showScore ? Label("club_score", StringExtensions::AsGoldString(clubProfile->clubScore)) : "");
    if (leagueText) leagueText->GetObject().SetActive(showLeague);
}

void ClubInfoItem::OnInfoButtonTriggered() { ShowClubInfo(clubProfile); }

// --- Rankings

void ClubItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, rankBadge, clubBadge, nameText, scoreText, membersText, infoButton, backgroundGO, textColorOverriders);
}

void ClubItem::OnCreate() {
    Assertions::Assert::IsFalse(textColorOverriders.empty(), "textColorOverriders");
    infoButton->clicked.Add(*this, [this] { ShowClubInfo(clubProfile); });
}

void ClubItem::SetClubProfile(SharedClub newClub, int rankIndex) {
    clubProfile = std::move(newClub);
    const bool isMine = clubProfile->IsMine();
    backgroundGO->SetActive(isMine);
    for (const auto& text : textColorOverriders) text->SetMaterial(isMine ? 1 : 0);
    membersText->SetText(CountMembers(*clubProfile));
    rankBadge->SetRank(rankIndex, false);
    clubBadge->SetClubProfile(clubProfile.get(), true);
    nameText->SetPlainText(clubProfile->clubData.clubName);
    scoreText->SetText(StringExtensions::AsGoldString(clubProfile->clubScore));
}

// --- Clubs to join

void JoinClubItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, clubBadge, nameText, membersText, donationsText, requiredLevelText, joinButtonText, joinButton, infoButton);
}

void JoinClubItem::OnCreate() {
    joinButton->SetYieldListener([this] { return OnJoinButtonPressed(); }, true);
    infoButton->clicked.Add(*this, [this] { ShowClubInfo(clubProfile); });
}

void JoinClubItem::SetClubProfile(const BasicClubProfile& newClub) {
    clubProfile = std::make_shared<BasicClubProfile>(newClub);
    clubBadge->SetClubProfile(clubProfile.get(), true);
    nameText->SetPlainText(clubProfile->clubData.clubName);
    membersText->SetText(CountMembers(*clubProfile));
    donationsText->SetText(Label("pu_club_info_helps", clubProfile->clubWeeklyDonations));
    requiredLevelText->SetText(Label("club_update_level_required", clubProfile->clubData.clubMinLevelIndex + std::int64_t(1)));
    joinButtonText->SetText(Translate(clubProfile->clubData.clubIsPublic ? "club_join" : "club_request"));
    RefreshButtons();
}

void JoinClubItem::SetCanJoinClub(bool canJoin) {
    canJoinClub = canJoin;
    RefreshButtons();
}

void JoinClubItem::RefreshButtons() {
    infoButton->SetInteractable(canJoinClub);
    const bool isFarEnough =
        clubProfile && GetPlayer().GetProgress().GetMaxEngagedLevel() >= clubProfile->clubData.clubMinLevelIndex;
    joinButton->SetLock(!canJoinClub || !isFarEnough || !GetPlayer().GetSettings().GetClubSettings().HasClubsAccess());
}

Engine::Routine JoinClubItem::OnJoinButtonPressed() {
    joinPressed();
    const auto self = Engine::Handle(this);
    const auto hasEnded = std::make_shared<bool>(false);
    co_await CommandLibrary::Commands::WaitTillFinished(
        GetPlayer().GetSettings().GetClubSettings().TryToJoinClub(clubProfile, {}, [self, hasEnded](bool succeeded) {
            *hasEnded = true;
            if (self) self->joinProcessEnded(succeeded);
        }));
    if (self && !*hasEnded) joinProcessEnded(false);   // there is no callback if the player isn't allowed to join
}

}  // namespace Corvex::Zuzivaz
