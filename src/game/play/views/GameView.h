#pragma once

#include <functional>
#include <vector>

#include "engine/core/Event.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/board/content/TileSetData.h"
#include "game/board/model/TileModel.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class Animator;
}

namespace Corvex::Zuzivaz {

class FaceTileView;
class GameController;
class GameModel;
class GameUIManager;
class PowerUpManager;
class TileView;
class TimeEffect;

// Shows a board. It has a view for each tile, and decides where the tiles are, in which order they are drawn, and
// how they appear and disappear. It doesn't know the rules of the game. To show a move, find the views by the
// positions of the tiles:
//
//     if (const auto tile = view[result.tilePosition]) tile->ShowSelect();
class GameView : public Engine::Component {
    template <class T> using Handle = Engine::Handle<T>;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;
    using Views = std::vector<Handle<TileView>>;

public:
    // Number of sorting orders per layer. Tiles use the upper half, and their shadows the lower half.
    static constexpr int OrdersOfLayer = 100;
    static constexpr int MatchingSortingOrderOffset = 5000;   // added to the sorting order of tiles that are flying
    static inline bool areBlockedTilesDimmed = false;         // only has an effect with a booster that highlights free tiles
    static Engine::Event<> cleared;   // raised when the tiles are removed; ends all effects that still move them

    // Shows the board of a new level, or the same board after a shuffle.
    void Init(GameController& controller, const std::shared_ptr<GameModel>& newModel, bool mustCenterBoard,
              std::function<void()> onTilesLanded, bool isShuffle);
    void ClearView(bool fade);
    void DeleteTiles();
    void ClearTileSet();

    // --- Tiles
    Handle<TileView> operator[](TilePosition tilePosition) const;
    const Views& GetTiles() const { return tiles; }   // one entry for each position, null if there is no tile
    Views GetTilesInPlay() const;                     // only the tiles that are still in play
    const Views& GetBoosterTiles() const { return boosterTiles; }

    // --- Positions
    Handle<Engine::Transform> GetSpawnTransform() const { return spawnTransform; }   // parent of all tiles
    Vector3 GetSpawnTransformDefaultScale() const { return scaleWithoutBanner; }
    Vector3 GetSpawnTransformTileOffset() const { return centeringOffset; }
    void SetSpawnTransformTileOffset(Vector3 offset);
    Vector2 GetTileSize2D() const;
    Vector3 GetLocalPositionForTilePosition(TilePosition position) const;
    static Vector3 GetLocalPositionForTilePosition(TilePosition position, const TileSetData& setData, Vector2 tileSize);
    Vector3 GetLocalPositionForTilePositionWithoutZ(TilePosition position) const;
    Vector3 GetLocalPositionForTile(const TileModel& tile) const;
    // Returns the position of a point between tiles, such as the middle of the board. `layers` are the highest layers at the left
    // and at the upper edge of the board.
    Vector3 GetLocalPositionBetweenTiles(Vector2 position, Vector2 layers) const;
    static float TileDistanceToCenter(TilePosition position);
    Vector2 GetCorrectedCameraPoint(Engine::Rect cameraRect) const;   // keeps the camera within the background
    float GetBannerSize() const { return bannerSize; }
    // `size` is the height of the ad below the board, in canvas units. The board takes `duration` seconds to change its size.
    void SetBannerSize(float size, double duration = 0);
    // Scale and local position of the board, or those that it will soon have if it is still moving.
    Vector3 GetBoardScale() const { return boardScale; }
    Vector3 GetBoardPosition() const { return boardPosition; }
    bool FollowScreen();   // fits the board to the screen; returns true if the screen's shape has changed

    // --- Appearance
    const TileSetRef& GetTileSet() const { return tileSetData; }
    void ShowTileSet(TileSetRef setData);
    void SetTileSetTo(int tileSetId);
    void UpdateTileSortingOrder();
    void UpdateTileShadows();
    void DeselectAllTiles();
    void SetActivePauseMode(bool active);   // hides the faces, so that players can't plan moves while time is stopped
    static std::string FindBackground(bool isOfTileSet);   // address of the background; empty if there is no configuration
    bool IsBoardBgDownloadFinished() const { return isBoardBgDownloadFinished; }

    // --- Effects
    void ShowHighlightEffect(std::function<void()> callback);
    void ReplaceToBoosterTilesAnimation(std::function<void()> callback);
    void ShowBombTilesWave();
    void MoveOutTiles();
    void PlaceLid(TilePosition position);   // for open trunks
    void ShowTimeEffect(float secs, GameUIManager& gameUi);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    // When a tile flies in.
    struct MoveIn {
        int index, tileCount;             // the tiles fly in one after another; the first one has index 0
        std::function<void()> callback;   // called when the tile has landed
    };

    static void BlockUnusablePowerUps(PowerUpManager& powerUps, const GameModel& newModel);
    void FitScreen();
    void FindEdges();
    void CenterBoard();
    void UpdateViewTransform(double duration = 0);

    void GenerateTiles(std::function<void()> callback);
    TileList GetMoveInOrder() const;
    TileView& AddTile(const TileRef& tileModel, const MoveIn& moveIn);
    TileView& InstantiateTile(const TileRef& tileModel, const MoveIn& moveIn, Handle<TileView> replaced);
    TileView& CopyTemplate(const TileModel& tileModel);
    void SetTrunkGoals();
    Handle<TileView>* FindSlot(TilePosition position);   // the entry in `tiles`; null if the position isn't on the board

    void LoadBackground();
    void ShowBackground(Engine::SceneObject& background);
    void DeleteBackground();
    CommandLibrary::CommandEnumerator HighlightRoutine(std::function<void()> callback);
    CommandLibrary::CommandEnumerator SwitchToBooster(Handle<TileView> tile, int boosterIndex);

    // --- Set in the scene file
    Handle<TileView> faceTileTemplate, teddyTileTemplate, goldTileTemplate, blockTileTemplate, specialTileTemplate,
        trunkTileTemplate, luggageTileTemplate;
    Handle<Engine::SceneObject> trunkLidTemplate;
    Engine::MaterialRef spriteOpaqueMaterial;   // for the background
    Handle<TimeEffect> timeEffectTemplate;
    Handle<Engine::ParticleEmitter> specialTileParticles;
    Handle<Engine::Animator> flashlightBaseAnimator, flashlightBackgroundAnimatorTemplate;

    Handle<GameController> gameController;
    std::shared_ptr<GameModel> model;
    TileSetRef tileSetData;
    Views tiles;               // one entry for each position of the board; empty if there is no board
    Views boosterTiles;        // boosters that replace ordinary tiles after the start of the level
    int pooledTileCount = 0;   // number of views taken from FaceTilePool

    Handle<Engine::Transform> spawnTransform;
    static constexpr Vector3 largestScale = {0.6f, 0.6f, 1};
    Vector3 scaleWithoutBanner = largestScale;   // size of the board without an ad below it; smaller on narrow screens
    float screenShape = 0;                       // shape of the screen that the board was fitted to
    Vector3 centeringOffset = {0, 0, 0};            // moves the middle of the board to the middle of the screen
    int minX = 0, maxX = 0, minY = 0, maxY = 0;     // edges of the board, in half tiles
    float bannerSize = 0;
    Vector3 boardScale = largestScale, boardPosition = {0, 0, 0};   // see GetBoardScale()
    Engine::RunningRoutine resizing;   // lets the board change its size

    bool useTileSetBackground = false;   // uses the tile set's background instead of the city's
    bool isBoardBgDownloadFinished = false;
    Handle<Engine::SpriteRenderer> boardBg;
    Handle<Engine::Animator> flashlightBackgroundAnimator;
    Engine::RunningRoutine fadeRoutine;
};

}  // namespace Corvex::Zuzivaz
