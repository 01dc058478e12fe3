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

// Shows on the level map what a won level has brought: first gold and stars, then everything else, from a row of tiles to
// whatever counts them. The player has all of it already; until it arrives, the map's counters leave out what he hasn't seen yet.
// A tap skips it.
class MainScreenRewardView : public Engine::Component {
public:
    void RefreshGoldWon(int goldObtained);   // by a gift of the level
    int GetGoldAmountWon() const { return goldToAdd; }
    void Hold(const ProgressStruct& newProgress);   // stars and souvenirs, as the gold already is
    void Land();                             // all of it, though nobody saw it

    void PlayMainScreenRewardsAnimation(const ProgressStruct& newProgress, std::function<void()> onComplete);
    void UpdateButtonStatesNoRewardsWon();   // instead, when no level was won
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
    Reward MakeGold(int count);
    Reward MakeStars(int count);
    Reward MakeSouvenirs(int count);
    Reward MakeReward(const Engine::Handle<RewardedButton>& button, int count);
    Buttons GetButtons() const;              // of events, that count something
    CommandEnumerator Present(std::vector<Reward> rewards);
    CommandEnumerator PresentGroup(std::vector<Reward> group);
    Tiles AddTiles(const std::vector<Reward>& group);
    CommandEnumerator Skip();
    void CountGoldUp(int pieces);
    void LandGold();
    static CommandLibrary::Token Take(std::vector<CommandLibrary::Token>& onHold);   // one of them
    void DestroyTiles();
    void Complete();

    Engine::Handle<MainScreenRewardItem> rewardTemplate;
    Engine::Handle<Engine::Transform> rewardContainer;
    Engine::Handle<Engine::CanvasGroup> darkOverlayCanvas, bottomFadeCanvas, rewardContainerCanvas;
    Engine::Handle<Engine::Button> skipButton;

    Engine::Handle<LevelMapBehaviour> levelMap;
    Engine::Handle<InterfaceCurrency> interfaceCurrency;
    int goldToAdd = 0;                    // won since the latest presentation
    CommandLibrary::Token gold;           // on hold until they arrive, as each of these:
    std::vector<CommandLibrary::Token> stars, souvenirs;
    ProgressStruct progress;
    std::vector<Reward> shownRewards;     // in their order
    Tiles tiles;                          // of those that have had their turn
    Buttons rewardedButtons;
    Engine::RunningRoutine presentation;
    std::function<void()> complete;
    bool isTrailActive = false;           // only the first of several is heard
};

}  // namespace Corvex
