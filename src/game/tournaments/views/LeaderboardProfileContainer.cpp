#include "game/tournaments/views/LeaderboardProfileContainer.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LeaderboardProfileContainer)

void LeaderboardProfileContainer::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    AUTHORED(fields, badge, gifts, giftImage, blueStarIconGO, firstWinsIconGO);
    fields("ownTmpMat", ownRowFont);
}

TournamentHandler& LeaderboardProfileContainer::GetHandler() const {
    return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(userProfile.type);
}

// Shows a player in a row of the ranking. Players with the same score have the same rank. `upperEntry` is the row above, or null.
void LeaderboardProfileContainer::SetRankingEntry(const RankingUserProfile& entry, const LeaderboardProfileContainer* upperEntry) {
    SetUserProfile(entry, entry.rank);   // the displayed rank changes below if the player is tied
    // `levelText` contains the score. Compares what is displayed, because the player's own row may show a newer score than `entry`.
    const bool isTied = upperEntry && upperEntry->levelText->GetText() == levelText->GetText();
    const bool isRanked = entry.rank >= 0;   // `rank` starts at 0, but the displayed rank number at 1
    if (isRanked) {
        SetRankNumber(isTied ? upperEntry->rankNumber : entry.rank + 1);
    } else {
        SetRankNumber(-1);
    }
    TournamentHandler& handler = GetHandler();
    badge->Init(entry.type, handler.HasRankingInformation() ? handler.GetLeagueOfRanking() : -1, rankNumber);
    blueStarIconGO->SetActive(entry.type == TournamentTypes::UserBlueStar);
    firstWinsIconGO->SetActive(entry.type == TournamentTypes::UserFirstWins);
}

// Saves the rank that this row displays, and shows the gift for it. `number` starts at 1, and is -1 if there is no rank.
void LeaderboardProfileContainer::SetRankNumber(int number) {
    rankNumber = number;
    const int rank = number - 1;   // counted from 0, like the ranks in lastRanksOfGiftTiers
    // Players with similar ranks form a tier, and get the same gift. The number of tiers that end before this rank is the index of
    // its tier: 0 for the best ranks. The list doesn't contain the last tier, which gets no gift.
    const auto& lastRanks = TournamentHandler::lastRanksOfGiftTiers[userProfile.type];
    const auto tier = std::ranges::count_if(lastRanks, [=](int lastRank) { return lastRank < rank; });
    const bool isLastTier = tier == std::ssize(lastRanks);
    const bool hasGift = rank >= 0 && !isLastTier && tier < std::ssize(gifts);
    giftImage->SetEnabled(hasGift);
    if (hasGift) giftImage->SetSprite(gifts[tier]);
}

// In the player's own row, shows the score on this device if it is higher than in the ranking.
bool LeaderboardProfileContainer::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;   // the row was destroyed
    const TournamentHandler& handler = GetHandler();
    const bool mayBeNewer = userProfile.isOwn && handler.GetState() == LeaderboardState::RunningWithScore;
    levelText->SetText(std::to_string(mayBeNewer ? std::max(userProfile.score, handler.GetLocalScore()) : userProfile.score));
    if (userProfile.isOwn && !ownRowFont.empty()) {
        nameText->SetFont(ownRowFont);
        levelText->SetFont(ownRowFont);
        rankBadge->SetFontMaterial(ownRowFont, /*applyToMedalText=*/false);
    }
    return true;
}

}  // namespace Corvex::Zuzivaz
