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
class TileView;
class TimeEffect;

// Shows a board: one view for each of its tiles, where they lie, in what order they are drawn and how they come and go.
// It knows no rules. Whoever plays a move finds the views by the places of their tiles:
//
//     if (const auto tile = view[result.tilePosition]) tile->ShowSelect();
class GameView : public Engine::Component {
    template <class T> using Handle = Engine::Handle<T>;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;
    using Views = std::vector<Handle<TileView>>;

public:
    static constexpr int OrdersOfLayer = 100;                 // its tiles take the upper ones, their shadows the lower
    static constexpr int MatchingSortingOrderOffset = 5000;   // of tiles in the air
    static inline bool HighlightOn = false;                   // what is blocked is dimmed
    static Engine::Event<> cleared;                           // effects that still move tiles end

    // A new level (with updateSpawnTransform) or a shuffled board. The callback comes when the last tile has landed.
    void Init(GameController& controller, const std::shared_ptr<GameModel>& newModel, bool updateSpawnTransform,
              std::function<void()> animationCallback, bool isShuffle);
    void ClearView(bool fade);
    void DeleteTiles();
    void ClearTileSet();

    // The views, by the places of their tiles
    Handle<TileView> operator[](TilePosition tilePosition) const;
    const Views& GetTiles() const { return tiles; }           // with gaps where no tile stands
    Views GetNonNullTiles() const;                            // those in play
    const Views& GetBoosterTiles() const { return boosterTiles; }

    // Places
    Handle<Engine::Transform> GetSpawnTransform() const { return spawnTransform; }   // of which tiles are children
    Vector3 GetSpawnTransformDefaultScale() const { return spawnTransformDefaultScale; }
    Vector3 GetSpawnTransformTileOffset() const { return spawnTransformTileOffset; }
    void SetSpawnTransformTileOffset(Vector3 offset);
    Vector2 GetTileSize2D() const;
    Vector3 GetLocalPositionForTilePosition(TilePosition position) const;
    static Vector3 GetLocalPositionForTilePosition(TilePosition position, const TileSetData& setData, Vector2 tileSize);
    Vector3 GetLocalPositionForTilePositionWithoutZ(TilePosition position) const;
    Vector3 GetLocalPositionForTile(const TileModel& tile) const;
    Vector3 GetLocalPositionForVector3(Vector3 vector, Vector3 zVector) const;   // anywhere between tiles
    static float TileDistanceToCenter(TilePosition position);
    Vector2 GetCorrectedCameraPoint(Engine::Rect cameraRect) const;   // where it doesn't see past the background
    float GetBannerSize() const { return bannerSize; }
    void SetBannerSize(float size);                                   // of an advertisement at the lower edge, in canvas units
    bool FollowScreen();                                              // true: it had another shape

    // Looks
    const TileSetRef& GetSetData() const { return tileSetData; }
    void SetSetData(TileSetRef setData);
    void SetTileSetTo(int tileSetId);
    void UpdateTileSortingOrder();
    void UpdateTileShadows();
    void DeselectAllTiles();
    void SetActivePauseMode(bool active);   // hides the faces, so that nobody plans while the clock stands
    static std::string FindBackground(bool isOfTileSet);   // its address; none without a configuration
    bool IsBoardBgDownloadFinished() const { return isBoardBgDownloadFinished; }

    // Effects of the whole board
    void ShowHighlightEffect(std::function<void()> callback);
    void ReplaceToBoosterTilesAnimation(std::function<void()> callback);
    void ShowBombTilesWave();
    void MoveOutTiles();
    void PlaceLid(TilePosition position);   // of an open trunk
    void ShowTimeEffect(float secs, GameUIManager& gameUi);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    struct MoveIn {
        int position, count;
        std::function<void()> callback;
    };

    void FitScreen();
    void SetSpawnTransformPosition();
    void UpdateViewTransform();

    void GenerateTiles(std::function<void()> callback);
    TileList GetMoveInOrder() const;
    TileView& AddTile(const TileRef& tileModel, const MoveIn& moveIn);
    TileView& InstantiateTile(const TileRef& tileModel, const MoveIn& moveIn, Handle<TileView> oldTile);
    TileView& CopyTemplate(const TileModel& tileModel);
    void SetTrunkGoals();
    Handle<TileView>* FindPlace(TilePosition position);

    void UpdateBG();
    void ShowBG(Engine::SceneObject& background);
    void DeleteBG();
    CommandLibrary::CommandEnumerator HighlightRoutine(std::function<void()> callback);
    CommandLibrary::CommandEnumerator SwitchToBooster(Handle<TileView> tile, int index);

    // The scene
    Handle<TileView> faceTileTemplate, teddyTileTemplate, goldTileTemplate, blockTileTemplate, specialTileTemplate,
        trunkTileTemplate, luggageTileTemplate;
    Handle<Engine::SceneObject> trunkLidTemplate;
    Engine::MaterialRef spriteOpaqueMaterial;   // of the background
    Handle<TimeEffect> timeEffectTemplate;
    Handle<Engine::ParticleEmitter> specialTileParticles;
    Handle<Engine::Animator> flashlightBaseAnimator, flashlightBackgroundAnimatorTemplate;

    Handle<GameController> gameController;
    std::shared_ptr<GameModel> model;
    TileSetRef tileSetData;
    Views tiles;          // a cell for each place of the board
    Views boosterTiles;   // those that take another one's place once the level begins
    int counter = 0;      // of the views taken from the pool

    Handle<Engine::Transform> spawnTransform;
    static constexpr Vector3 spawnTransformFullScale = {0.6f, 0.6f, 1};
    Vector3 spawnTransformDefaultScale = spawnTransformFullScale;   // less on a narrow screen
    float screenShape = 0;                                          // to which the board was fitted
    Vector3 spawnTransformTileOffset = {0, 0, 0};   // brings the middle of the board to that of the screen
    int minX = 0, maxX = 0, minY = 0, maxY = 0;     // of the tiles, in half tiles
    float bannerSize = 0;

    bool useTileSetBackground = false;   // instead of the city's
    bool isBoardBgDownloadFinished = false;
    Handle<Engine::SpriteRenderer> boardBg;
    Handle<Engine::Animator> flashlightBackgroundAnimator;
    Engine::RunningRoutine fadeRoutine;
};

}  // namespace Corvex::Zuzivaz
