#pragma once

#include "game/foundation/commands/Attention.h"
#include "game/play/popups/entry/PreLevelBoosters.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class BoosterForVideo;
class CollectableIndicators;
class GoalIndicators;
class HardLook;
class MapAdButton;
class LuckyStreakFrame;

struct PlayPUData : PopupDataBase {   // onClose is only called if the player doesn't start the level
    std::shared_ptr<LevelData> level;
    std::string levelNumber;   // number of the level on the map
    bool isRestarting = false;   // the player has just lost this level
    std::shared_ptr<LevelContext> levelContext;
    // Starts the level. Keep `attention` until the board is visible, so that nothing else opens in between.
    std::function<void(std::shared_ptr<LevelData>, std::shared_ptr<LevelContext>, Attention attention)> onPlay;
};

// Opens before a level. It shows the level's goals and the souvenirs that the player can get, and lets the player
// choose boosters.
class PopupPlay : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    int GetUsedCanvasLayers() const override { return 5; }
    bool IsHelpOnTheRight() const override { return true; }
    void Show(const std::string& currentScreen) override;
    void ClosePopup() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    struct Layout;

    void Arrange(const Layout& layout);
    void ShowTitle();
    void ShowSouvenirs();
    void ShowLuckyStreak();
    bool IsBeforeLevelsWithTasks() const;
    bool IsBeforeLevelsWithTournaments() const;
    void WarnIfNoTasksOrTournaments();
    void ShowRanking(bool isOfMap);
    void CloseWithoutPlaying(std::function<void()> next);
    void OnPlay();
    void LeaveForProgressChoice();
    void StartPlay();

    Engine::Handle<Engine::Text> levelText, warningText;
    Engine::Handle<Engine::Button> playButton;
    Engine::Handle<Engine::Transform> backgroundRect, goalsTransform, boostersTransform;
    Engine::Handle<Engine::Transform> ranking;   // position of the friends' ranking
    Engine::Handle<Engine::SceneObject> souvenirsContainer, stormBoosterIndicator;
    Engine::Handle<Engine::SceneObject> tileSetsProgressPanel;   // replaces the souvenirs in levels of the tile set event
    Engine::Handle<Engine::SceneObject> defaultChars, hardObjects, tileSetChars;   // characters above the popup's upper edge
    Engine::Handle<CollectableIndicators> collectableIndicators;
    Engine::Handle<GoalIndicators> goalIndicators;
    Engine::Handle<PreLevelBoosters> boosters;
    Engine::Handle<BoosterForVideo> boosterForVideo;
    Engine::Handle<MapAdButton> adButton;
    Engine::Handle<LuckyStreakFrame> luckyStreakFrame;
    Engine::Handle<HardLook> look;

    std::shared_ptr<PlayPUData> playPUData;
    bool canActivateStorm = false;
    bool blockInput = false;   // the popup is already closing
};

}  // namespace Corvex::Zuzivaz
