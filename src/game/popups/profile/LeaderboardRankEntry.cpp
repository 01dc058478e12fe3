#include "game/popups/profile/LeaderboardRankEntry.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/popups/profile/UserItem.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LeaderboardRankEntry)

void LeaderboardRankEntry::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, profileName, rankText, scoreText, playerImage);
    fields.AddMethod("OnEntryClicked", &LeaderboardRankEntry::OnEntryClicked);
}

// Shows a player in a ranking. Players with the same score share the rank of the first of them.
void LeaderboardRankEntry::UpdateWithData(const RankingUserProfile& newEntry, const LeaderboardRankEntry* upperEntry) {
    SetProfile(newEntry);
    scoreText->SetText(std::to_string(entry.score));
    const bool isTied = upperEntry && upperEntry->entry.score == entry.score;
    if (entry.rank == -1) {   // the player has no rank
        rankText->SetText("--");
    } else {
        rankText->SetText(isTied ? upperEntry->rankText->GetText() : std::to_string(entry.rank + 1));
    }
}

void LeaderboardRankEntry::SetProfile(const RankingUserProfile& newEntry) {
    entry = newEntry;
    profileName->SetPlainText(entry.GetProfileNameOrDefault());
    playerImage->SetProfile(entry);
}

void LeaderboardRankEntry::OnEntryClicked() { UserItemBase::ShowFacebookProfile(entry); }

}  // namespace Corvex::Zuzivaz
