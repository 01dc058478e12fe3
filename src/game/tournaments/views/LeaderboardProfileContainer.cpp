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
    LIST_FIELDS(fields, badge, gifts, giftImage, blueStarIconGO, firstWinsIconGO);
    fields("ownTmpMat", ownRowFont);
}

TournamentHandler& LeaderboardProfileContainer::GetHandler() const {
    return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(userProfile.type);
}

// Shows a player in a row of the ranking, with the gift for their rank, and the league in which they will be after the tournament.
// Players with the same score get the same gift, although their ranks differ. `upperEntry` is the row above this one, or null.
void LeaderboardProfileContainer::SetRankingEntry(const RankingUserProfile& entry, const LeaderboardProfileContainer* upperEntry) {
    SetUserProfile(entry, entry.rank);   // shows the player's name, picture, score and rank
    // Compares the displayed scores (`levelText`), because the player's own row may show a newer score than `entry`.
    const bool hasSameScore = upperEntry && upperEntry->levelText->GetText() == levelText->GetText();
    const bool isRanked = entry.rank >= 0;
    if (!isRanked) {
        SetRankNumber(-1);
    } else if (hasSameScore) {
        SetRankNumber(upperEntry->rankNumber);
    } else {
        SetRankNumber(entry.rank + 1);   // `rank` starts at 0, but `rankNumber` at 1
    }
    TournamentHandler& handler = GetHandler();
    badge->Init(entry.type, handler.HasRankingInformation() ? handler.GetLeagueOfRanking() : -1, rankNumber);
    blueStarIconGO->SetActive(entry.type == TournamentTypes::UserBlueStar);
    firstWinsIconGO->SetActive(entry.type == TournamentTypes::UserFirstWins);
}

// Shows the gift that the player gets for their rank in the tournament. `number` is 1 for the best player, and -1 without a rank.
void LeaderboardProfileContainer::SetRankNumber(int number) {
    rankNumber = number;
    const int rank = number - 1;   // starts at 0, like the ranks in `lastRanks`
    // For each gift, `lastRanks` contains the last rank that gets it. Players with worse ranks get nothing.
    const auto& lastRanks = TournamentHandler::lastRanksOfGiftTiers[userProfile.type];
    const auto betterGifts = std::ranges::count_if(lastRanks, [=](int lastRank) { return lastRank < rank; });
    const bool hasGift = rank >= 0 && betterGifts < std::ssize(lastRanks) && betterGifts < std::ssize(gifts);
    giftImage->SetEnabled(hasGift);
    if (hasGift) giftImage->SetSprite(gifts[betterGifts]);   // `gifts` starts with the picture of the best gift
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
