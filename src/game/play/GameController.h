#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/board/model/TileTypes.h"
#include "game/content/IBackButtonListener.h"

namespace Corvex::Zuzivaz {

class GameModel;
class GameUIManager;
class GameView;
class ILevelStartLocation;
class LevelData;
class PowerUpManager;
class TileView;
struct LevelContext;
struct TileSetData;

// Runs a level: it builds the board, turns what the player does into moves of the model, and plays what came of them.
class GameController : public Engine::Component, public IBackButtonListener {
public:
    // Whoever starts a level does it in this order.
    void InjectLevelStarter(Engine::Handle<ILevelStartLocation> starter);
    void SetTileSet(std::shared_ptr<const TileSetData> tileSet) { setData = std::move(tileSet); }
    void StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context);

    // What the player does
    bool OnTileClicked(TileView& tile);   // true: it became a move
    void OnSpecialButtonClicked(SpecialType type);
    void OnWobbleFinished(SpecialType type);
    void Pause();
    void UnPause();
    void ShowLevelQuitWarning();
    bool OnGoogleBackButtonPressed() override;

    // What the popups at a level's end choose
    void OnContinueAccepted(SpecialType continueType);
    void OnContinueDeclined();
    void QuitLevel();

    // Level time stands still, and the combo with it.
    void FreezeTime();
    void UnfreezeTime();
    bool IsFrozen() const { return frozen; }

    bool GetBlockInput() const;   // no tile takes a tap
    void SetBlockInput(bool block) { blockInput = block; }
    bool IsPaused() const;
    void ShowBannerAd();

    const std::shared_ptr<GameModel>& GetModel() const { return model; }   // none before the first level
    const std::shared_ptr<const TileSetData>& GetSetData() const { return setData; }
    const std::shared_ptr<LevelData>& GetCurrentLevel() const { return currentLevel; }
    const std::shared_ptr<LevelContext>& GetLevelContext() const { return levelContext; }
    std::string GetCurrentLevelUUID() const { return {}; }
    float GetComboVolume() const { return playingStormEffects ? 0.1f : 1; }
    bool IsTileSetMode() const { return isTileSetMode; }
    const Engine::Handle<GameUIManager>& GetGameUI() const { return gameUI; }
    const Engine::Handle<GameView>& GetView() const { return view; }
    const Engine::Handle<PowerUpManager>& GetPowerUpManager() const { return powerUpManager; }

    static int GetCurrentAbsLevel() { return currentAbsLevel; }   // over all cities, from 1
    static bool Is_AspectRatio_4_3();                             // the screen is less than twice as high as wide

    bool waitingForBoosterPurchase = false;
    bool blockPauseLevel = false;   // by a tutorial
    bool blockUI = false;           // likewise

private:
    Engine::Handle<GameUIManager> gameUI;
    Engine::Handle<GameView> view;
    Engine::Handle<PowerUpManager> powerUpManager;

    std::shared_ptr<GameModel> model;
    std::shared_ptr<const TileSetData> setData;
    std::shared_ptr<LevelData> currentLevel;
    std::shared_ptr<LevelContext> levelContext;
    Engine::Handle<ILevelStartLocation> levelStarter;

    bool blockInput = false;
    bool frozen = false;
    bool isTileSetMode = false;
    bool playingStormEffects = false;

    static inline int currentAbsLevel = 0;
};

}  // namespace Corvex::Zuzivaz
