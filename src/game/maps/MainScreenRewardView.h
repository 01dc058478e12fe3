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
class RewardedButton;

// Shows the rewards of a won level on the map: first gold and stars, then all others. They appear as a row of
// tiles, and fly from there to their counters. The player already has these rewards, but each counter only includes
// them when they arrive. A tap skips the animation.
class MainScreenRewardView : public Engine::Component {
public:
    void RefreshGoldWon(int goldObtained);   // call this when the player gets gold in a level
    int GetGoldAmountWon() const { return goldToAdd; }
    void KeepUncounted(const ProgressStruct& newProgress);   // lets the counters leave out new stars and souvenirs until they land
    void Land();                             // lets the counters include everything, without an animation

    void PlayMainScreenRewardsAnimation(const ProgressStruct& newProgress, std::function<void()> onComplete);
    void UpdateButtonStatesNoRewardsWon();   // call this if no level was won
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

    using Buttons = std::vector<Engine::Handle<RewardedButton>>;

    std::vector<Reward> TakeRewards();
    void TakeRewardsOfEvents(std::vector<Reward>& rewards);
    Reward MakeGold(int count);
    Reward MakeStars(int count);
    Reward MakeStarsForLevelButton(int count);
    Reward MakeStarsForCounter(int count);
    Reward MakeSouvenirs(int count);
    Reward MakeReward(const Engine::Handle<RewardedButton>& button, int count);
    Buttons GetButtons() const;              // event buttons that count rewards
    CommandEnumerator Present(std::vector<Reward> rewards);
    CommandEnumerator PresentGroup(std::vector<Reward> group);
    Tiles AddTiles(const std::vector<Reward>& group);
    MainScreenRewardItem& AddTile(const Reward& reward);
    void OnTrailBegins();
    std::vector<Reward> FindRemainingRewards() const;
    CommandEnumerator Skip();
    void CountGoldUp(double delay);          // `delay` in seconds
    void LandGold();
    CommandLibrary::Token TakeTokenOfSouvenir();
    void DestroyTiles();
    void Complete();

    Engine::Handle<MainScreenRewardItem> rewardTemplate;
    Engine::Handle<Engine::Transform> rewardContainer;
    Engine::Handle<Engine::CanvasGroup> darkOverlayCanvas, bottomFadeCanvas, rewardContainerCanvas;
    Engine::Handle<Engine::Button> skipButton;

    Engine::Handle<LevelMapBehaviour> levelMap;
    Engine::Handle<InterfaceCurrency> interfaceCurrency;
    int goldToAdd = 0;                    // gold that the counter leaves out
    CommandLibrary::Token uncountedGold;  // while these tokens exist, the counters leave out the rewards
    std::vector<CommandLibrary::Token> uncountedStars, uncountedSouvenirs;   // a token for each star and each souvenir
    ProgressStruct progress;
    std::vector<Reward> shownRewards;
    Tiles tiles;                          // the tiles of all rewards shown so far
    Buttons rewardedButtons;
    Engine::RunningRoutine presentation;
    std::function<void()> complete;
    bool isTrailActive = false;           // true while rewards are leaving their tiles; the sound plays once when this begins
};

}  // namespace Corvex
