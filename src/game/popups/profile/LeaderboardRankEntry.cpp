#include "game/popups/profile/LeaderboardRankEntry.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/popups/profile/UserItem.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LeaderboardRankEntry)

void LeaderboardRankEntry::Describe(Engine::Fields& fields) {
    AUTHORED(fields, profileName, rankText, scoreText, playerImage);
    fields.Method("OnEntryClicked", &LeaderboardRankEntry::OnEntryClicked);
}

void LeaderboardRankEntry::UpdateWithData(const RankingUserProfile& newEntry, const LeaderboardRankEntry* upperEntry) {
    SetProfile(newEntry);
    scoreText->SetText(std::to_string(entry.score));
    const bool isTie = upperEntry && upperEntry->entry.score == entry.score;
    rankText->SetText(entry.rank == -1 ? "--" : isTie ? upperEntry->rankText->GetText() : std::to_string(entry.rank + 1));
}

void LeaderboardRankEntry::SetProfile(const RankingUserProfile& newEntry) {
    entry = newEntry;
    profileName->SetPlainText(entry.GetProfileNameOrDefault());
    playerImage->SetProfile(entry);
}

void LeaderboardRankEntry::OnEntryClicked() { UserItemBase::ShowFacebookProfile(entry); }

}  // namespace Corvex::Zuzivaz
