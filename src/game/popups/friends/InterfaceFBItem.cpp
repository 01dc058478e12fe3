#include "game/popups/friends/InterfaceFBItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceFBItem)

void InterfaceFBItem::Describe(Engine::Fields& fields) {
    LeaderboardRankEntry::Describe(fields);
    LIST_FIELDS(fields, stars, ownBGSprite, friendBGSprite, background, profileButton);
}

void InterfaceFBItem::OnCreate() { profileButton->clicked.Add(this, &InterfaceFBItem::OnEntryClicked); }

// Each level has a ranking, in which players compare their scores with those of their friends. Shows one player in this ranking,
// with their score and their stars.
void InterfaceFBItem::UpdateWithData(const LevelData& level, const RankingUserProfile& newEntry) {
    LeaderboardRankEntry::UpdateWithData(newEntry, /*upperEntry=*/nullptr);   // shows the name and the score, and sets `entry`
    background->SetSprite(entry.isOwn ? ownBGSprite : friendBGSprite);
    const int starCount = level.GetStarsForScore(entry.score);
    for (int i = 0; i < std::ssize(stars); ++i) stars[i]->GetObject().SetActive(i < starCount);
}

}  // namespace Corvex::Zuzivaz
