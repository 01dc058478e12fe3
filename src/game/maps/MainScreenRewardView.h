#pragma once

#include <functional>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/maps/MainScreenRewardItem.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class LevelMapBehaviour;

// Shows on the level map what a won level has brought: first gold and stars, then everything else, from a row of tiles to
// whatever counts them. The player has all of it already; until the gold arrives, the currency bar leaves it out. A tap
// skips it.
class MainScreenRewardView : public Engine::Component {
public:
    void RefreshGoldWon(int goldObtained) { goldToAdd += goldObtained; }   // by a gift of the level
    int GetGoldAmountWon() const { return goldToAdd; }

    void PlayMainScreenRewardsAnimation(const ProgressStruct& newProgress, std::function<void()> onComplete);
    void UpdateButtonStatesNoRewardsWon() {}   // instead, when no level was won: event buttons are still to come
    void OnSkipPressed();
    bool IsTrailActive() const { return isTrailActive; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    using RewardType = MainScreenRewardItem::RewardType;
    using Reward = MainScreenRewardItem::Reward;
    using Tiles = std::vector<Engine::Handle<MainScreenRewardItem>>;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    struct Source {
        RewardType type;
        int (MainScreenRewardView::*count)() const;
    };
    static const Source sources[];   // those of events come with the events
    int CountGold() const { return goldToAdd; }
    int CountStars() const;
    int CountSouvenirs() const;
    int CountBlueStars() const;

    Reward MakeReward(RewardType type, int count);
    CommandEnumerator Present(std::vector<Reward> rewards);
    CommandEnumerator PresentGroup(std::vector<Reward> group);
    CommandEnumerator Skip();
    void ShowAtOnce(const Reward& reward);
    void CountGoldUp(int pieces);
    void DestroyTiles();
    void Complete();

    Engine::Handle<MainScreenRewardItem> rewardTemplate;
    Engine::Handle<Engine::Transform> rewardContainer;
    Engine::Handle<Engine::CanvasGroup> darkOverlayCanvas, bottomFadeCanvas, rewardContainerCanvas;
    Engine::Handle<Engine::Button> skipButton;

    Engine::Handle<LevelMapBehaviour> levelMap;
    Engine::Handle<InterfaceCurrency> interfaceCurrency;
    int goldToAdd = 0;                    // won since the latest presentation
    ProgressStruct progress;
    std::vector<Reward> waitingRewards;   // that haven't been shown yet
    Tiles tiles;
    Engine::RunningRoutine presentation;
    std::function<void()> complete;
    bool isTrailActive = false;           // only the first of several is heard
};

}  // namespace Corvex
