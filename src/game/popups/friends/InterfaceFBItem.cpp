#include "game/popups/friends/InterfaceFBItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/LevelSetting.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceFBItem)

namespace {

// Returns how many stars somebody in a level's ranking has for their score. A new version of the game can require higher scores for
// the stars. But the player on this device (`isOwn`) keeps the stars that they have won before.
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

// Each level has a ranking, in which players compare their scores with those of their friends. Shows one player in this ranking,
// with their score and their stars.
void InterfaceFBItem::UpdateWithData(const LevelData& level, const RankingUserProfile& newEntry) {
    LeaderboardRankEntry::UpdateWithData(newEntry, /*upperEntry=*/nullptr);   // shows the name and the score, and sets `entry`
    background->SetSprite(entry.isOwn ? ownBGSprite : friendBGSprite);
    const int starCount = CountStars(level, entry);
    for (int i = 0; i < std::ssize(stars); ++i) stars[i]->GetObject().SetActive(i < starCount);
}

}  // namespace Corvex::Zuzivaz
