#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/input/Input.h"
#include "game/board/content/TileSetData.h"
#include "game/board/model/TileModel.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Ref.h"
#include "game/play/views/TileViewComponents.h"
#include "game/popups/pool/PoolableBehaviour.h"

namespace Corvex::Zuzivaz {

class GameController;

// Shows a tile, and receives the player's taps on it. Animations are queued: each one starts after the animations before
// it, so callers don't have to wait.
class TileView : public PoolableBehaviour, public Engine::IPointerDownHandler {
protected:
    using Color = Engine::Color;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    template <class T> using Handle = Engine::Handle<T>;
    using Vector3 = Engine::Vector3;

public:
    enum class TileUserInputStatus : std::int32_t {
        IsTouchable, IsBlockedByAnimation, IsBlockedByController, IsBlockedByModel
    };

    static constexpr Color ColorGreyedOut = {0.6f, 0.6f, 0.6f, 1};
    static constexpr Color ColorNormal = {1, 1, 1, 1};
    static constexpr Color ColorTransparent = {1, 1, 1, 0};
    static constexpr Engine::Vector2 OrdinarySize = {1.217268f, 1.558351f};   // of all tiles but trunks, at scale 1
    static constexpr std::string_view HintTileEffect = "hintlTileEffect";

    // Shows the tile `model`. If a booster has replaced a tile with `model`, pass the view of the replaced tile. SwitchTiles() then
    // shows how the tile is replaced.
    void Init(GameController& controller, const TileRef& model, Handle<TileView> replaced);
    virtual void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced);
    void SetTileSet(const TileSetRef& tileSet);
    void ClearTileSet() { setData = nullptr; }
    const TileRef& GetTileModel() const { return tileModel; }
    Handle<TileView> GetReplacedTile() const { return replacedTile; }   // null once SwitchTiles() has run

    // --- Position and size, in half tiles
    virtual const TileBounds& GetBounds() const { return bounds; }
    virtual void SetBounds(const TileBounds& newBounds);
    virtual void ReturnToPlace() { SetBounds(initialBounds); }   // returns to the position and size from Init()
    const TileBounds& GetLayoutBounds() const { return layoutBounds; }   // as in the level's layout; only differ for trunks
    void SetLayoutBounds(const TileBounds& newBounds);
    static Vector3 ScaleForBounds(const TileBounds& sizeBounds);
    Engine::Vector2 GetSize2D() const;

    // --- State of the tile in the model
    virtual bool IsBlocked() const { return isBlocked; }
    virtual void SetBlocked(bool blocked, bool animated);
    virtual bool IsCovered() const { return isCovered; }
    virtual void SetCovered(bool covered) { isCovered = covered; }
    virtual bool IsCracked() const { return isCracked; }   // a dart has hit the matching tile; this one breaks when it is free
    virtual void SetCracked(bool cracked) { isCracked = cracked; }
    bool GetMarkedAsDestroyed() const { return isMarkedAsDestroyed; }   // the tile is no longer in play
    void SetMarkedAsDestroyed(bool isMarked);
    virtual StoneType GetStoneType() const { return stoneType; }
    virtual void SetStoneType(StoneType newStoneType);
    void SetNeighboursFlags(NeighbourFlags sides);   // sides with neighbours; an envelope opens on all other sides

    // --- Appearance
    virtual ShadowType GetShadowType() const { return shadowType; }
    virtual void SetShadowType(ShadowType newShadowType);
    virtual int GetSortingOrder() const;
    virtual void SetSortingOrder(int order);
    // Draws the tile above others. `by` is added to its sorting order, and is kept when the board is sorted again. Lift(0)
    // resets the order.
    void Lift(int by);
    int GetLift() const { return lift; }
    virtual std::string_view GetSortingLayer() const;
    virtual void SetSortingLayer(std::string_view layer);
    Color GetColor() const { return color; }
    void SetColor(Color newColor);   // tints all pictures of the tile
    void UpdateColor();
    CommandLibrary::Ref<Color> GetColorRef();
    // Dims the tile if it is blocked, and if the player has a booster that highlights free tiles.
    void UpdateDimming(bool blocked, bool animated);
    void SetWatermark(bool isEnabled);
    void UpdateWatermark();
    bool HasWatermark() const;
    const TileViewComponents& GetComponents() const { return *tileViewComponents; }
    std::vector<Handle<Engine::SpriteRenderer>> GetRenderers() const;
    virtual void UpdateTileView();

    // --- Input
    void OnPointerDown(const Engine::PointerEvent& event) override;
    TileUserInputStatus GetUserInputStatus() const;
    void EnableClick();
    void DisableClick();

    // --- Reactions to taps
    void ShowSelect();
    void ShowDeselect();
    bool IsSelected() const { return isSelected; }
    void ShowClickEffect();
    virtual bool ShowShake();   // returns false if this kind of tile doesn't shake
    virtual void ShowSmallShake();

    // --- Movement
    void ShowMoveIn(int tilePos, int tileCount, std::function<void()> callback);
    void ShowMoveOut(int orderOfLeaving);
    void ShowMoveToPosition(Vector3 position, float duration, bool isLocalSpace);
    CommandEnumerator GetMoveToPositionCommand(Vector3 position, float duration, bool isLocalSpace);
    virtual CommandEnumerator SwitchTiles();   // shows this tile instead of GetReplacedTile()
    void ShowUsualShadow();
    void ShowShadowSlowly();

    // --- Effects
    void ShowBombWave(float distanceToCenter);   // in half tiles
    void ShowCollision();
    void ShowCollisionWithoutRays();
    void ShowTileEffect(std::string_view tileEffect);   // lasts until EndHighlighting(); the only effect is HintTileEffect
    void ShowDartTarget();                              // lasts until EndHighlighting()
    void EndHighlighting(bool forced);
    void ShowCracks(bool wasHidden);   // for tiles that a dart has cracked, but that are still on the board
    void BreakAfterDart();
    void ShowRipple();
    CommandEnumerator ShowDartedTileEffect();
    CommandEnumerator PlayFlashlightEffect();
    void StopDimmingForFtue();
    void DimAgainAfterFtue();

    // Cached views belong to FaceTilePool. They aren't destroyed with the board, but reused.
    bool IsCached() const { return isCached; }
    void SetCached(bool cached) { isCached = cached; }
    void Restore() override {}

    // A picture that lies on the tile and moves with it, for example the lid of a trunk. It is destroyed with this view.
    Handle<Engine::Transform> GetUpperLayerTransform() const { return upperLayerTransform; }
    void SetUpperLayerTransform(Handle<Engine::Transform> transform);

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    TileSetRef setData;
    Handle<GameController> gameController;
    Handle<TileView> replacedTile;   // the ordinary tile that this tile, a booster, replaces; visible in its place until then
    std::vector<Handle<Engine::SpriteRenderer>> coloredRenderers;

    void SetTrigger(std::string_view trigger);   // starts an animation of tileAnimator
    void ShowBody(const Engine::SpriteRef& sprite) { tileViewComponents->tileRenderer->SetSprite(sprite); }
    void DestroyReplacedTile();
    void ResetAnimations();   // stops all animations, including those in the queues

private:
    void DropCommands();
    void FitShadow();
    bool HasHighlightBooster() const;
    Color ChooseColor(bool blocked) const;
    void PlayNow(std::string_view state);
    void RaiseSortingOrder(int by);
    // Makes the tile ignore taps while `command` runs.
    CommandLibrary::CommandDelegate MakeBusy(CommandLibrary::CommandDelegate command);

    int lift = 0;

    // --- Components of the same object
    Handle<Engine::TapArea> boxCollider;
    Handle<Engine::SortingGroup> sortingGroup;
    Handle<Engine::Animator> tileAnimator;
    Handle<TileViewComponents> tileViewComponents;

    TileRef tileModel;
    TileBounds bounds, layoutBounds, initialBounds;
    Engine::Vector2 baseSize2D = OrdinarySize;   // in the template, which can have another scale than 1
    ShadowType shadowType = ShadowType::None;
    StoneType stoneType = StoneType::None;
    Color color;

    bool isBlocked = false;
    bool isCovered = false;
    bool isCracked = false;
    bool isSelected = false;
    bool isInteractable = true;   // false while the tile shakes or moves
    bool isHinted = false, isDartTarget = false;   // true until EndHighlighting()
    bool isMarkedAsDestroyed = false;
    bool isCached = false;
    Handle<Engine::Transform> upperLayerTransform;

    CommandLibrary::CommandQueue queue, highlightQueue, dartQueue;
};

}  // namespace Corvex::Zuzivaz
