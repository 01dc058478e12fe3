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

struct PlayPUData : PopupDataBase {   // its onClose runs only if the level isn't played
    std::shared_ptr<LevelData> level;
    std::string levelNumber;   // of a level of the map, as the player knows it
    bool isRestarting = false;   // the player has just lost it
    std::shared_ptr<LevelContext> levelContext;
    // The way is kept until the board is there.
    std::function<void(std::shared_ptr<LevelData>, std::shared_ptr<LevelContext>, Attention way)> onPlay;
};

// Stands between a level's button and the level: its goals, the souvenirs that it may give, and the boosters that the player
// takes along.
class PopupPlay : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    int GetUsedCanvasLayers() const override { return 5; }
    bool IsHelpOnTheRight() const override { return true; }
    void Show(const std::string& currentScreen) override;
    void ClosePU() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    struct Kind;

    void ShowLevel(const Kind& kind);
    void ShowSouvenirs();
    void ShowLuckyStreak();
    void ShowWhetherItCounts();
    void ShowRanking(bool isOfMap);
    void OnPlay();
    void StartPlay();

    Engine::Handle<Engine::Text> levelText, warningText;
    Engine::Handle<Engine::Button> playButton;
    Engine::Handle<Engine::Transform> backgroundRect, goalsTransform, boostersTransform;
    Engine::Handle<Engine::Transform> ranking;   // where others are shown
    Engine::Handle<Engine::SceneObject> souvenirsContainer, stormBoosterIndicator;
    Engine::Handle<Engine::SceneObject> tileSetsProgressPanel;   // where others have souvenirs
    Engine::Handle<Engine::SceneObject> defaultChars, hardObjects, tileSetChars;   // who looks over the upper edge
    Engine::Handle<CollectableIndicators> collectableIndicators;
    Engine::Handle<GoalIndicators> goalIndicators;
    Engine::Handle<PreLevelBoosters> boosters;
    Engine::Handle<BoosterForVideo> boosterForVideo;
    Engine::Handle<MapAdButton> adButton;
    Engine::Handle<LuckyStreakFrame> luckyStreakFrame;
    Engine::Handle<HardLook> look;

    std::shared_ptr<PlayPUData> playPUData;
    bool canActivateStorm = false;
    bool blockInput = false;   // it is on its way out
};

}  // namespace Corvex::Zuzivaz
