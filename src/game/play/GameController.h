#pragma once

#include <memory>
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

// Runs a level: it builds the board, turns what the player does into moves of the model, and has them played.
//
// Everything that takes its time is a command in one queue, so that moves play one after another. While it holds any,
// no tile takes a tap, and whether the level is over is decided only when it is empty.
class GameController : public Engine::Component, public IBackButtonListener {
    template <class T>
    using Handle = Engine::Handle<T>;

public:
    GameController();
    ~GameController() override;

    // Whoever starts a level does it in this order.
    void InjectLevelStarter(Handle<ILevelStartLocation> starter);
    void SetTileSet(std::shared_ptr<const TileSetData> tileSet);
    void StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context);
    void StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context,
                    const SeedChoice& choice);   // with a seed that somebody else chose
    void ClearTileSet();

    // What the player does
    bool OnTileClicked(TileView& tile);   // true: it became a move, or a dart
    void OnSpecialButtonClicked(SpecialType type);
    bool CanUse(SpecialType type) const;   // it would do something now
    bool CanUndo() const;                  // not while the tiles of the last match still fly
    void OnWobbleFinished(SpecialType type);
    void Pause();
    void UnPause();
    void ShowLevelQuitWarning();
    static bool AskBeforeClosing();   // the game, if a level would be lost; who closes it again means it
    bool OnGoogleBackButtonPressed() override;

    // What the popups at a level's end choose
    void OnContinueAccepted(SpecialType continueType);
    void OnContinueDeclined();
    void QuitLevel();

    // Level time stands still, and the combo with it.
    void FreezeTime();
    void UnfreezeTime();
    void ResumeTime();   // unfreezes time if the player has already made a move in this level
    bool IsFrozen() const { return frozen; }

    bool GetBlockInput() const;   // no tile takes a tap
    [[nodiscard]] CommandLibrary::Token BlockInput() { return inputBlock.Hold(); }   // until it has gone
    bool IsPaused() const;
    void ShowBannerAd();

    const std::shared_ptr<GameModel>& GetModel() const { return model; }   // none before the first level
    const std::shared_ptr<const TileSetData>& GetSetData() const { return setData; }
    const std::shared_ptr<LevelData>& GetCurrentLevel() const { return currentLevel; }
    const std::shared_ptr<LevelContext>& GetLevelContext() const { return levelContext; }
    const Seed& GetSeed() const { return seed; }
    const vn::analytics::event::UUID& GetCurrentLevelUUID() const;   // of the round
    float GetRoundDuration() const { return roundDuration; }
    float GetComboVolume() const;
    bool IsTileSetMode() const;
    int GetTileSetId() const;    // of the event that the level belongs to
    bool CountsForMap() const;   // neither that of an event nor one that a developer started
    bool IsStormBoosterActive() const;
    const Handle<GameUIManager>& GetGameUI() const { return gameUI; }
    const Handle<GameView>& GetView() const { return view; }
    const Handle<PowerUpManager>& GetPowerUpManager() const { return powerUpManager; }

    static int GetCurrentAbsLevel() { return currentAbsLevel; }   // over all cities, from 1
    static bool Is_AspectRatio_4_3();                             // the screen is less than twice as high as wide

    bool waitingForBoosterPurchase = false;
    bool blockPauseLevel = false;   // by a tutorial
    bool isSamplerAttachedAndInUse = false;   // a tool plays, one match effect at a time

    void Describe(Engine::Fields& fields) override;

    // What the scene has ready for certain moments.
    struct SceneParts {
        Handle<BannerSpace> bannerSpace;
        Handle<MatchEffect> matchEffectTemplate;
        Handle<Engine::SceneObject> wonParticles;
        Handle<Engine::Animator> luckyStreakAnimator, stormBoostAnimator;
        Handle<SnowGlobeItem> snowGlobe;
        Engine::Curve stormEffectCurv;   // how long its matches take: from the last one, at 0, to the first
        bool blockSceneClearing = false;   // its pictures stay while it is left, ready for the next level
    };

    // For the parts that play a level, below. They begin anew with each one, so that nothing of the last reaches into
    // the next.
    Hints& GetHints() const { return *hints; }
    MovePlayback& GetMoves() const { return *moves; }
    PowerUpPlayback& GetPowerUps() const { return *powerUps; }
    DartMode& GetDart() const { return *dart; }
    UndoStack& GetUndo() const { return *undo; }
    LevelStart& GetStart() const { return *start; }
    LevelEnd& GetEnd() const { return *end; }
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
    bool HasMoves() const { return queue.Any(); }   // that still wait to be played
    void CheckGameState();                          // once they are
    void LeaveBoard();                              // the level is lost
    void ZoomToBoard(bool onStart);                 // if the player wants that
    void FitBoardAgain();                           // there is more room for it, or less
    void ZoomOut();                                 // likewise
    void WaitForSampler();
    void UpdateGoals();
    void ResumeCombo();   // after a special has played its matches
    void StepFTUE(FTUEGameState state);
    void IncreaseProgress(ChallengeType type, int amount) const;   // of daily challenges

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnFocus(bool hasFocus) override;

private:
    void BeginParts();
    void MendBoard();
    void InitGoals();
    TileView* FindView(const TileModel& tile) const;
    void ShakeBlockedTile(TileView& tile) const;

    Handle<GameUIManager> gameUI;
    Handle<PowerUpManager> powerUpManager;
    Handle<GameView> view;
    SceneParts scene;
    ZoomableCamera zoomableCamera;

    Handle<ILevelStartLocation> levelStarter;
    std::shared_ptr<const TileSetData> setData;
    std::shared_ptr<LevelData> currentLevel;
    std::shared_ptr<LevelContext> levelContext;
    std::shared_ptr<GameModel> model;
    Seed seed;
    CommandLibrary::CommandQueue queue;
    std::unique_ptr<AnalyticsDataDispatching::LevelTracking> levelTracking;

    std::shared_ptr<Hints> hints;
    std::shared_ptr<MovePlayback> moves;
    std::shared_ptr<PowerUpPlayback> powerUps;
    std::shared_ptr<DartMode> dart;
    std::shared_ptr<UndoStack> undo;
    std::shared_ptr<LevelStart> start;
    std::shared_ptr<LevelEnd> end;

    CommandLibrary::Holders inputBlock;
    CommandLibrary::Token emptyBoard;   // which he has left
    Engine::RunningRoutine closing;     // the game, once he has been asked
    bool frozen = false;
    bool hasMoved = false;   // whether the player has made a move in this level
    float roundDuration = 0;   // seconds since the scene was loaded

    static inline int currentAbsLevel = 0;
};

}  // namespace Zuzivaz
}  // namespace Corvex
