#include "game/tournaments/eoc/PopupHallOfFame.h"

#include <algorithm>
#include <memory>

#include <unicode/datefmt.h>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(HallOfFameUserItem)
REGISTER_COMPONENT(PopupHallOfFame)

namespace {

// Formats a date (in GMT) in the style of the current locale, for example "3/5/24".
std::string DescribeDate(std::int64_t unixMilliseconds) {
    const std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createDateInstance(icu::DateFormat::kShort));
    if (!format) return {};
    format->setTimeZone(*icu::TimeZone::getGMT());
    icu::UnicodeString text;
    format->format(static_cast<UDate>(unixMilliseconds), text);
    std::string utf8;
    return text.toUTF8String(utf8);
}

}  // namespace

void HallOfFameUserItem::Describe(Engine::Fields& fields) {
    UserItem::Describe(fields);
    LIST_FIELDS(fields, dateText, club, seeProfileButton);
}

void HallOfFameUserItem::OnCreate() {
    UserItem::OnCreate();
    seeProfileButton->clicked.Add(*this, [this] { ShowFacebookProfile(userProfile); });
}

void HallOfFameUserItem::SetHallOfFameEntry(const HallOfFameEntry& entry) {
    hallOfFameEntry = entry;
    // The profile is empty if the winner is the player.
    SetUserProfile(entry.profile ? *entry.profile : DataFramework::Get<LeaderboardBehaviour>()->GetMyRankingEntry());
    club->Set(userProfile);
}

// The hall of fame lists the players who have won a tournament at the Lantern Festival. Fills the row of a winner: their name and
// picture, the date, and their score. Returns false if the row doesn't exist any more.
bool HallOfFameUserItem::RefreshUserProfile() {
    const bool exists = UserItem::RefreshUserProfile();   // shows name and picture
    if (!exists) return false;
    dateText->SetPlainText(DescribeDate(hallOfFameEntry.entryTimestamp));
    // In spite of its name, `levelText` shows the score.
    levelText->SetText(userProfile.score > 0 ? EOCTournament::DescribeScore(userProfile.score) : "");
    return true;
}

// --- Popup

void PopupHallOfFame::Describe(Engine::Fields& fields) {
    PopupEOC::Describe(fields);
    LIST_FIELDS(fields, rankingScrollView, rowTemplate, loadingSpinnerGO, noInternetGO);
}

void PopupHallOfFame::OnCreate() {
    PopupEOC::OnCreate();
    hidesPopupsBelow = true;
}

// Requests the winners of all tournaments at the Lantern Festival. The list from the last time stays visible until there is an
// answer.
void PopupHallOfFame::UpdatePopup(const PopupData&) {
    loadingSpinnerGO->SetActive(currentHallOfFameUsers.empty());
    noInternetGO->SetActive(false);
    const auto fail = [self = Engine::Handle(this)](const ComposedErrorCode&) {
        if (!self) return;
        self->loadingSpinnerGO->SetActive(false);
        self->noInternetGO->SetActive(self->currentHallOfFameUsers.empty());
    };
    DataFramework::Get<AWSCognitoLambda>()->GetHallOfFameAsync(
        {.onResult =
             [self = Engine::Handle(this)](const std::vector<HallOfFameEntry>& entries) {
                 if (self) self->RebuildHallOfFame(entries);
             },
         .onFailure = fail});
}

// Shows the winners of all tournaments at the Lantern Festival. The latest winner is at the top.
void PopupHallOfFame::RebuildHallOfFame(std::vector<HallOfFameEntry> entries) {
    std::ranges::stable_sort(entries, std::greater(), &HallOfFameEntry::entryTimestamp);
    rankingScrollView->GenerateItems(
        entries, currentHallOfFameUsers, rowTemplate,
        [](HallOfFameUserItem& row, const HallOfFameEntry& entry, int) { row.SetHallOfFameEntry(entry); }, /*pinMyRow=*/false);
    loadingSpinnerGO->SetActive(false);
}

}  // namespace Corvex::Zuzivaz
