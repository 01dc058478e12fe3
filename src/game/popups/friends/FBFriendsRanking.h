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

// Shows how the player, their friends and other players did on a level: side by side, with the best first. All popups
// share a single object of this class. A popup that shows the ranking calls ShowAt() to move the object into the popup.
class FBFriendsRanking : public Engine::Component {
public:
    using Level = std::shared_ptr<const Zuzivaz::LevelData>;

    // Moves the ranking to `place`. Hides `place` instead if the level isn't on the map, because such levels have no ranking.
    void ShowAt(Engine::Transform& place, const Level& newLevel, const Zuzivaz::LevelContext* context, int score);
    void Init(Level newLevel, int score);   // `score` is the player's; if it is 0, they aren't listed

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    using Entries = std::vector<RankingUserProfile>;

    static constexpr float ItemStartOffsetH = 0, DistanceBetweenItems = 235;
    static constexpr int PreCachedItemCount = 10;
    static constexpr int MaxLevelRankingEntries = 20;   // if there are fewer friends, other players fill the ranking up to this
    static constexpr float GetItemPosition(int index) {
        return ItemStartOffsetH + DistanceBetweenItems * static_cast<float>(index);
    }

    void OnFbButtonPressed();
    void AddMe(int score);
    void AddFriends();
    void RequestOtherPlayers();
    void AddOtherPlayers(const Entries& others);
    void ShowRanking(bool animateCards);
    void ShowCardsInView();
    Zuzivaz::InterfaceFBItem& ShowCard(int index);
    void ScrollTo(int index);
    Zuzivaz::InterfaceFBItem& GetOrCreateCard(int index);

    Engine::Handle<Zuzivaz::InterfaceFBItem> itemTemplate;
    Engine::Handle<Engine::Transform> scrollView;    // parent of the cards
    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Button> fbButton;

    std::map<WorldLevelIndex, Entries> cachedPlayers;   // responses of the server for each level
    Entries rankList;                                  // in the order of the cards, once isFilled is true
    std::vector<Engine::Handle<Zuzivaz::InterfaceFBItem>> cards;   // null for entries to which the player hasn't scrolled yet
    Level level;
    CommandLibrary::CommandQueue queue;
    bool isFilled = false;
    int latestRequest = 0;   // identifies late responses that belong to an earlier level
};

}  // namespace Corvex
