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

// Returns the stars for a score. The player keeps the stars for their best score, even if a new version requires more for them.
int CountStars(const LevelData& level, const RankingUserProfile& entry) {
    if (entry.isOwn) {
        LevelSetting& record = GetPlayer().GetProgress().GetLevel(level.worldLevelIndex);
        if (entry.score == record.GetMaxScore()) return record.GetStarCount();
    }
    return level.GetStarsForScore(entry.score);
}

}  // namespace

void InterfaceFBItem::Describe(Engine::Fields& fields) {
    LeaderboardRankEntry::Describe(fields);
    AUTHORED(fields, stars, ownBGSprite, friendBGSprite, background, profileButton);
}

void InterfaceFBItem::OnCreate() { profileButton->clicked.Add(this, &InterfaceFBItem::OnEntryClicked); }

// Shows one player in the ranking of a level, with their score and their stars.
void InterfaceFBItem::UpdateWithData(const LevelData& level, const RankingUserProfile& newEntry) {
    LeaderboardRankEntry::UpdateWithData(newEntry, /*upperEntry=*/nullptr);   // sets `entry`
    background->SetSprite(entry.isOwn ? ownBGSprite : friendBGSprite);
    const int starCount = CountStars(level, entry);
    for (int i = 0; i < std::ssize(stars); ++i) stars[i]->GetObject().SetActive(i < starCount);
}

void InterfaceFBItem::OnEntryClicked() {
    FTUEManager::GetInstance()->EndFTUE();
    LeaderboardRankEntry::OnEntryClicked();
}

}  // namespace Corvex::Zuzivaz
