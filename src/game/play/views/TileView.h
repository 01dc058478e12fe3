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

// What the player sees and touches of one tile. It places itself by the tile's bounds, and moves when it is told to:
// each move is put behind those that still run, so that callers needn't wait for one another.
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
    static constexpr Engine::Vector2 Size = {1.217268f, 1.558351f};   // at scale 1
    static constexpr std::string_view HintTileEffect = "hintlTileEffect";

    // Shows a tile. In the place of a booster's tile first stands the view of the one that it replaces.
    void Init(GameController& controller, const TileRef& model, Handle<TileView> oldTile);
    virtual void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile);
    void SetTileSet(const TileSetRef& tileSet);
    void ClearTileSet() { setData = nullptr; }
    const TileRef& GetTileModel() const { return tileModel; }
    Handle<TileView> GetOldTileView() const { return oldTileView; }

    // Place and size, by the grid of half tiles
    virtual const TileBounds& GetBounds() const { return bounds; }
    virtual void SetBounds(const TileBounds& newBounds);
    virtual void SetOriginalBounds() { SetBounds(originalBounds); }   // those that the board was built with
    const TileBounds& GetBasicBounds() const { return basicBounds; }
    void SetBasicBounds(const TileBounds& newBounds);
    static Vector3 ScaleForBounds(const TileBounds& sizeBounds);
    Engine::Vector2 GetSize2D() const;

    // What the board says of the tile
    virtual bool IsBlocked() const { return isBlocked; }
    virtual void SetBlocked(bool blocked, bool animated);
    virtual bool IsCovered() const { return isCovered; }
    virtual void SetCovered(bool covered) { isCovered = covered; }
    virtual bool IsDarted() const { return isDarted; }
    virtual void SetDarted(bool darted) { isDarted = darted; }
    bool GetMarkedAsDestroyed() const { return isMarkedAsDestroyed; }   // it is out of play
    void SetMarkedAsDestroyed(bool isMarked);
    virtual StoneType GetStoneType() const { return stoneType; }
    virtual void SetStoneType(StoneType newStoneType);
    void SetNeighboursFlags(NeighbourFlags sides);   // opens an envelope where nothing holds the tile

    // Looks
    virtual ShadowType GetShadowType() const { return shadowType; }
    virtual void SetShadowType(ShadowType newShadowType);
    virtual int GetSortingOrder() const;
    virtual void SetSortingOrder(int order);
    void Lift(int by);   // above its place in that order, also if the board is sorted meanwhile; 0: back
    int GetLift() const { return lift; }
    virtual std::string_view GetSortingLayer() const;
    virtual void SetSortingLayer(std::string_view layer);
    Color GetColor() const { return color; }
    void SetColor(Color newColor);   // of all its pictures
    void UpdateColor();
    CommandLibrary::Ref<Color> GetColorRef();
    void UpdateHighlight(bool blocked, bool animated);   // dims what is blocked, once the player has highlights
    void SetWatermark(bool isEnabled);
    void UpdateWatermark();
    bool HasWatermark() const;
    const TileViewComponents& GetComponents() const { return *tileViewComponents; }
    std::vector<Handle<Engine::SpriteRenderer>> GetRenderers() const;
    virtual void UpdateTileView();

    // Touches
    void OnPointerDown(const Engine::PointerEvent& event) override;
    TileUserInputStatus GetUserInputStatus() const;
    void EnableClick();
    void DisableClick();

    // Answers to the player
    void ShowSelect();
    void ShowDeselect();
    bool IsSelected() const { return isSelected; }
    void ShowClickEffect();
    virtual bool ShowShake();        // false: this kind doesn't
    virtual bool ShowSmallShake();

    // Coming, going and moving
    void ShowMoveIn(int tilePos, int tileCount, std::function<void()> callback);
    void ShowMoveOut(int tilePos);
    void ShowMoveToPosition(Vector3 position, float duration, bool isLocalSpace);
    CommandEnumerator GetMoveToPositionCommand(Vector3 position, float duration, bool isLocalSpace);
    virtual CommandEnumerator SwitchTiles();   // from the old tile to this one
    void ShowShadowSlowly();

    // Effects
    void ShowBombWave(float waitTime);
    void ShowBombEffect();
    void ShowBombEffectUndo();
    void ShowTileEffect(std::string_view tileEffect);   // until EndHighlighting
    void ShowTileEffectDart();                          // likewise
    void EndHighlighting(bool forced);
    void ShowDart(bool showAfterUndo);
    void BreakAfterDart();
    void ShowRipple();
    CommandEnumerator ShowDartedTileEffect();
    CommandEnumerator PlayFlashlightEffect();
    void HighlightBlockedFlashlightTilesForFtue();
    void ResetHighlightedDarkTilesAfterFtue();

    // The pool that made the view takes it back.
    bool IsCached() const { return isCached; }
    void SetCached(bool cached) { isCached = cached; }
    void Restore() override {}

    // A picture that lies on the tile and moves with it. It dies with the view.
    Handle<Engine::Transform> GetUpperLayerTransform() const { return upperLayerTransform; }
    void SetUpperLayerTransform(Handle<Engine::Transform> transform);

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    TileSetRef setData;
    Handle<GameController> gameController;
    Handle<TileView> oldTileView;
    std::vector<Handle<Engine::SpriteRenderer>> coloredRenderers;

    void SetTrigger(std::string_view trigger);   // of its animation
    void ShowBody(const Engine::SpriteRef& sprite) { tileViewComponents->tileRenderer->SetSprite(sprite); }
    void DestroyOldTile();
    void ResetAnimations();                      // drops whatever runs or waits

private:
    void DropCommands();
    void FitShadow();
    bool HasHighlightBooster() const;
    void PlayNow(std::string_view state);
    void RaiseSortingOrder(int by);
    CommandLibrary::CommandDelegate MakeBusy(CommandLibrary::CommandDelegate command);   // takes no touches meanwhile

    int lift = 0;

    // Parts of its own object
    Handle<Engine::TapArea> boxCollider;
    Handle<Engine::SortingGroup> sortingGroup;
    Handle<Engine::Animator> tileAnimator;
    Handle<TileViewComponents> tileViewComponents;

    TileRef tileModel;
    TileBounds bounds, basicBounds, originalBounds;
    Engine::Vector2 baseSize2D = Size;
    ShadowType shadowType = ShadowType::None;
    StoneType stoneType = StoneType::None;
    Color color;

    bool isBlocked = false;
    bool isCovered = false;
    bool isDarted = false;
    bool isSelected = false;
    bool isInteractable = true;   // not while it shakes or moves
    bool isHighlighted = false, isHighlightedDart = false;   // until told otherwise
    bool isMarkedAsDestroyed = false;
    bool isCached = false;
    Handle<Engine::Transform> upperLayerTransform;

    CommandLibrary::CommandQueue queue, highlightQueue, dartQueue;
};

}  // namespace Corvex::Zuzivaz
