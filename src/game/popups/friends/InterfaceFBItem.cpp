#include "game/popups/friends/InterfaceFBItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceFBItem)

void InterfaceFBItem::Describe(Engine::Fields& fields) {
    LeaderboardRankEntry::Describe(fields);
    AUTHORED(fields, stars, ownBGSprite, friendBGSprite, background, profileButton);
}

void InterfaceFBItem::OnCreate() { profileButton->clicked.Add(this, &InterfaceFBItem::OnEntryClicked); }

// Shows one player of the ranking, and how many stars they have won in this level.
void InterfaceFBItem::UpdateWithData(const LevelData& level, const RankingUserProfile& newEntry) {
    LeaderboardRankEntry::UpdateWithData(newEntry, nullptr);   // sets `entry`
    background->SetSprite(entry.isOwn ? ownBGSprite : friendBGSprite);
    const int won = level.GetStarsForScore(entry.score);
    for (int i = 0; i < std::ssize(stars); ++i) stars[i]->GetObject().SetActive(i < won);
}

void InterfaceFBItem::OnEntryClicked() {
    FTUEManager::GetInstance()->EndFTUE();
    LeaderboardRankEntry::OnEntryClicked();
}

}  // namespace Corvex::Zuzivaz
