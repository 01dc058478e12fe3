#include "game/popups/friends/InterfaceFBItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/LevelSetting.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceFBItem)

namespace {

// A new version of the game can change the scores that are needed for stars. The player keeps the stars for their best score.
int GetOwnStars(const LevelData& level, int score) {
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(level.worldLevelIndex);
    return score == record.GetMaxScore() ? record.GetStarCount() : level.GetStarsForScore(score);
}

}  // namespace

void InterfaceFBItem::Describe(Engine::Fields& fields) {
    LeaderboardRankEntry::Describe(fields);
    AUTHORED(fields, stars, ownBGSprite, friendBGSprite, background, profileButton);
}

void InterfaceFBItem::OnCreate() { profileButton->clicked.Add(this, &InterfaceFBItem::OnEntryClicked); }

// Shows one player of the ranking, and how many stars their score is worth in this level. The player on this phone keeps the stars
// that they have won, even if a new version of the game requires a higher score for them.
void InterfaceFBItem::UpdateWithData(const LevelData& level, const RankingUserProfile& newEntry) {
    LeaderboardRankEntry::UpdateWithData(newEntry, /*upperEntry=*/nullptr);   // sets `entry`
    background->SetSprite(entry.isOwn ? ownBGSprite : friendBGSprite);
    const int starCount = entry.isOwn ? GetOwnStars(level, entry.score) : level.GetStarsForScore(entry.score);
    for (int i = 0; i < std::ssize(stars); ++i) stars[i]->GetObject().SetActive(i < starCount);
}

void InterfaceFBItem::OnEntryClicked() {
    FTUEManager::GetInstance()->EndFTUE();
    LeaderboardRankEntry::OnEntryClicked();
}

}  // namespace Corvex::Zuzivaz
