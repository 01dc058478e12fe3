#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/backend/records/Profiles.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

namespace Zuzivaz {
class InterfaceFBItem;
class LevelData;
struct LevelContext;
}

// How the player, his friends and others did on a level, side by side and the best first. There is one such strip: each popup
// around a level takes it over.
class FBFriendsRanking : public Engine::Component {
public:
    using Level = std::shared_ptr<const Zuzivaz::LevelData>;

    // Levels that aren't on the map have no ranking: then the place is hidden.
    void ShowAt(Engine::Transform& place, const Level& newLevel, const Zuzivaz::LevelContext* context, int score);
    void Init(Level newLevel, int score);   // the player's; without any he isn't listed

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    using Entries = std::vector<RankingUserProfile>;

    static constexpr float ItemStartOffsetH = 0, DistanceBetweenItems = 235;
    static constexpr int PreCachedItemCount = 10, MaxLevelRankingEntries = 20;
    static constexpr float GetItemPosition(int index) {
        return ItemStartOffsetH + DistanceBetweenItems * static_cast<float>(index);
    }

    void OnFbButtonPressed();
    void AddMe(int score);
    void AddFriends();
    void AskForOthers();
    void Merge(const Entries& others);
    void Fill(bool animateFriends);
    void ShowCardsInView();
    Zuzivaz::InterfaceFBItem& ShowCard(int index);
    void ScrollTo(int index);
    Zuzivaz::InterfaceFBItem& GetFBItem(int index);

    Engine::Handle<Zuzivaz::InterfaceFBItem> itemTemplate;
    Engine::Handle<Engine::Transform> scrollView;    // holds the cards
    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Button> fbButton;

    std::map<WorldLevelIndex, Entries> temporaryCachedEntries;   // what the backend told of each level
    Entries rankList;
    std::vector<Engine::Handle<Zuzivaz::InterfaceFBItem>> fbItems;
    Level level;
    CommandLibrary::CommandQueue queue;
    bool isFilled = false;
    int callNumber = 0;   // an answer for an earlier level comes too late
};

}  // namespace Corvex
