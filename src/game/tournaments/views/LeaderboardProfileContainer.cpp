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
    AUTHORED(fields, badge, gifts, giftImage, blueStarIconGO, firstWinsIconGO, ownTmpMat);
}

TournamentHandler& LeaderboardProfileContainer::GetHandler() const {
    return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(userProfile.type);
}

void LeaderboardProfileContainer::SetRankingEntry(const RankingUserProfile& entry, const LeaderboardProfileContainer* upperEntry) {
    SetUserProfile(entry, entry.rank);
    const bool isTied = upperEntry && upperEntry->levelText->GetText() == levelText->GetText();
    SetRankNumber(entry.rank == -1 ? -1 : isTied ? upperEntry->rankNumber : entry.rank + 1);
    TournamentHandler& handler = GetHandler();
    badge->Init(entry.type, handler.HasRankingInformation() ? handler.GetCurrentLeague() : -1, rankNumber);
    blueStarIconGO->SetActive(entry.type == TournamentTypes::UserBlueStar);
    firstWinsIconGO->SetActive(entry.type == TournamentTypes::UserFirstWins);
}

void LeaderboardProfileContainer::SetRankNumber(int number) {
    rankNumber = number;
    const auto& lastRanks = TournamentHandler::decendingGiftRanks[userProfile.type];
    const auto worse = std::ranges::find_if(lastRanks, [=](int last) { return last < number - 1; });
    const auto tier = lastRanks.end() - worse;
    const bool hasPicture = number >= 1 && tier < std::ssize(lastRanks) && tier < std::ssize(gifts);
    giftImage->SetEnabled(hasPicture);
    if (hasPicture) giftImage->SetSprite(gifts[tier]);
}

// In the player's own row, shows the score on this device if it is higher than in the ranking.
bool LeaderboardProfileContainer::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    const TournamentHandler& handler = GetHandler();
    const bool isNewer = userProfile.isOwn && handler.GetState() == LeaderboardState::RunningWithScore;
    levelText->SetText(std::to_string(isNewer ? std::max(userProfile.score, handler.GetLocalScore()) : userProfile.score));
    if (userProfile.isOwn && !ownTmpMat.empty()) {
        nameText->SetFont(ownTmpMat);
        levelText->SetFont(ownTmpMat);
        rankBadge->SetFontMaterial(ownTmpMat, false);
    }
    return true;
}

}  // namespace Corvex::Zuzivaz
