#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/animation/Animator.h"
#include "engine/animation/Curve.h"
#include "game/board/content/SeedIntervals.h"
#include "game/board/model/TileModel.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Holders.h"
#include "game/play/controller/ZoomableCamera.h"
#include "game/popups/framework/IBackButtonListener.h"
#include "sdk/analytics/EventTypes.h"

namespace Corvex {

class SnowGlobeItem;
enum class FTUEGameState;

namespace AnalyticsDataDispatching {
class LevelTracking;
}

namespace Zuzivaz {

class BannerSpace;
class DartMode;
class GameModel;
class GameUIManager;
class GameView;
class Hints;
class ILevelStartLocation;
class LevelData;
class LevelEnd;
class LevelStart;
class MatchEffect;
class MovePlayback;
class PowerUpManager;
class PowerUpPlayback;
class TileView;
class UndoStack;
enum class ChallengeType;
struct LevelContext;
struct SeedChoice;
struct TileSetData;

// Runs a level: builds the board, turns the player's taps into moves of the model, and shows what each move does.
//
// Everything that takes time is a command in one queue, so that moves are shown one after another. While the queue has
// commands, taps on tiles are ignored. The level ends only when the queue is empty.
class GameController : public Engine::Component, public IBackButtonListener {
    template <class T>
    using Handle = Engine::Handle<T>;

public:
    GameController();
    ~GameController() override;

    // To start a level, call InjectLevelStarter(), SetTileSet() and StartLevel(), in this order.
    void InjectLevelStarter(Handle<ILevelStartLocation> starter);
    void SetTileSet(std::shared_ptr<const TileSetData> tileSet);
    void StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context);
    // Uses the seed in `choice` instead of choosing one.
    void StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context,
                    const SeedChoice& choice);
    void ClearTileSet();

    // --- Input
    bool OnTileClicked(TileView& tile);   // returns false if the tile can't be tapped now
    void OnSpecialButtonClicked(SpecialType type);
    bool CanUse(SpecialType type) const;   // whether the power-up would have an effect now
    bool CanUndo() const;                  // false if there is no match to undo, or if matched tiles are still flying
    void OnWobbleFinished(SpecialType type);
    void Pause();
    void UnPause();
    void ShowLevelQuitWarning();
    // Called when the player closes the window. If a level is running, shows a warning and returns true, which keeps the
    // window open until the player confirms. If they close the window again, returns false.
    static bool AskBeforeClosing();
    bool OnGoogleBackButtonPressed() override;

    // --- Choices in the popups at the end of a level
    void OnContinueAccepted(SpecialType continueType);
    void OnContinueDeclined();
    void QuitLevel();

    // Stop and resume the time of the level, including the time that is left for a combo.
    void FreezeTime();
    void UnfreezeTime();
    bool IsFrozen() const { return frozen; }

    bool GetBlockInput() const;   // true while taps on tiles are ignored
    // Ignores taps on tiles until the token is destroyed.
    [[nodiscard]] CommandLibrary::Token BlockInput() { return inputBlock.Hold(); }
    bool IsPaused() const;
    void ShowBannerAd();

    const std::shared_ptr<GameModel>& GetModel() const { return model; }   // null before the first level
    const std::shared_ptr<const TileSetData>& GetTileSet() const { return tileSetData; }
    const std::shared_ptr<LevelData>& GetCurrentLevel() const { return currentLevel; }
    const std::shared_ptr<LevelContext>& GetLevelContext() const { return levelContext; }
    const Seed& GetSeed() const { return boardSeed; }
    const vn::analytics::event::UUID& GetCurrentLevelUUID() const;   // identifies the current attempt at the level
    float GetSecondsInScene() const { return secondsInScene; }
    float GetComboVolume() const;
    bool IsTileSetMode() const;
    int GetTileSetId() const;    // 0 if the level doesn't belong to a tile set event
    bool CountsForMap() const;   // false for levels of tile set events, and for levels started from the debug menu
    bool IsStormBoosterActive() const;
    const Handle<GameUIManager>& GetGameUI() const { return gameUI; }
    const Handle<GameView>& GetView() const { return view; }
    const Handle<PowerUpManager>& GetPowerUpManager() const { return powerUpManager; }

    static int GetCurrentAbsLevel() { return currentAbsLevel; }   // counted over all cities, starting at 1
    static bool IsWideScreen();                                   // true if the screen's height is less than twice its width

    bool waitingForBoosterPurchase = false;
    bool blockPauseLevel = false;   // set by tutorials that the pause menu must not interrupt
    // For tools that play levels. If true, each match effect ends before the next move is shown.
    bool isSamplerAttachedAndInUse = false;

    void Describe(Engine::Fields& fields) override;

    // Objects and settings that are assigned in the scene file.
    struct SceneParts {
        Handle<BannerSpace> bannerSpace;
        Handle<MatchEffect> matchEffectTemplate;
        Handle<Engine::SceneObject> wonParticles;
        Handle<Engine::Animator> luckyStreakAnimator, stormBoostAnimator;
        Handle<SnowGlobeItem> snowGlobe;
        // Factor for the duration of the first ten matches in a storm. The curve's input is 1 for the first of these matches, and
        // falls to 0 for the last of them.
        Engine::Curve stormDurationCurve;
        bool blockSceneClearing = false;   // keeps the pictures of the tiles loaded between levels
    };

    // The objects that play a level, and what they need from GameController. Each level gets new objects, so that no state is
    // carried over from the previous level.
    Hints& GetHints() const { return *hints; }
    MovePlayback& GetMoves() const { return *moves; }
    PowerUpPlayback& GetPowerUps() const { return *powerUps; }
    DartMode& GetDart() const { return *dart; }
    UndoStack& GetUndo() const { return *undo; }
    LevelStart& GetLevelStart() const { return *levelStart; }
    LevelEnd& GetLevelEnd() const { return *levelEnd; }
    AnalyticsDataDispatching::LevelTracking& GetTracking() const { return *levelTracking; }
    ZoomableCamera& GetCamera() { return zoomableCamera; }
    const Handle<ILevelStartLocation>& GetLevelStarter() const { return levelStarter; }
    const SceneParts& GetScene() const { return scene; }
    MatchEffect& MakeMatchEffect() const;
    template <class View = TileView>
    Handle<View> FindTileView(const TileModel& tile) const {
        return dynamic_cast<View*>(FindView(tile));
    }

    void Enqueue(CommandLibrary::Command auto... commands) { Enqueue(CommandLibrary::ListCommands(std::move(commands)...)); }
    void Enqueue(CommandLibrary::CommandList commands);
    bool IsShowingMoves() const { return queue.Any(); }   // true while a move is being shown, or waits to be shown
    void CheckGameState();                          // ends the level if it is won or lost, once all queued moves have been shown
    void LeaveBoard();                              // clears the board after the level was lost or aborted
    void ZoomToBoard(bool onStart = false);         // does nothing if the player has turned off auto-zoom
    // Call this when the board has more or less space than before. The camera then moves for `duration` seconds, or for a second.
    void RefitBoard(std::optional<double> duration = {});
    void ZoomOut();                                 // does nothing if the player has turned off auto-zoom
    void WaitForSampler();
    void UpdateGoals();
    void ResumeCombo();   // restarts the combo's timer after an effect that has paused it, once all queued moves have been shown
    void StepFTUE(FTUEGameState state);
    void IncreaseProgress(ChallengeType type, int amount) const;   // for daily challenges

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnFocus(bool hasFocus) override;

private:
    void CreateParts();
    void ResetScene();
    void ResetInterface();
    void RebuildBoard();
    void InitGoals();
    TileView* FindView(const TileModel& tile) const;
    bool HasJustBeenSelected(const TileRef& tile) const;
    void ShakeBlockedTile(TileView& tile) const;

    Handle<GameUIManager> gameUI;
    Handle<PowerUpManager> powerUpManager;
    Handle<GameView> view;
    SceneParts scene;
    ZoomableCamera zoomableCamera;

    Handle<ILevelStartLocation> levelStarter;
    std::shared_ptr<const TileSetData> tileSetData;
    std::shared_ptr<LevelData> currentLevel;
    std::shared_ptr<LevelContext> levelContext;
    std::shared_ptr<GameModel> model;
    Seed boardSeed;
    CommandLibrary::CommandQueue queue;
    std::unique_ptr<AnalyticsDataDispatching::LevelTracking> levelTracking;

    std::shared_ptr<Hints> hints;
    std::shared_ptr<MovePlayback> moves;
    std::shared_ptr<PowerUpPlayback> powerUps;
    std::shared_ptr<DartMode> dart;
    std::shared_ptr<UndoStack> undo;
    std::shared_ptr<LevelStart> levelStart;
    std::shared_ptr<LevelEnd> levelEnd;

    CommandLibrary::Holders inputBlock;
    CommandLibrary::Token inputBlockAfterLevel;   // ignores taps on tiles after the player has left the level
    bool frozen = false;
    double selectionTime = 0;   // when the player last selected a tile, in seconds of Clock::GetWatchedTime()
    float secondsInScene = 0;   // seconds since the scene was loaded

    static inline int currentAbsLevel = 0;
};

}  // namespace Zuzivaz
}  // namespace Corvex
