#include "game/play/views/TileView.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/scene/TransformExtension.h"
#include "game/play/GameController.h"
#include "game/play/views/GameView.h"
#include "game/play/views/WatermarkTileView.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Color;
using Engine::Handle;
using Engine::Vector3;
using Extension::TransformExtension;

namespace {

constexpr NeighbourFlags envelopeSides[] = {NeighbourFlags::Bottom, NeighbourFlags::Top, NeighbourFlags::Left,
                                            NeighbourFlags::Right};

bool IsSame(Color a, Color b) {
    constexpr float tolerance = 1e-10f;   // for the square of the distance, so colours may differ by about 0.00001
    const Color difference = {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a};
    return difference.r * difference.r + difference.g * difference.g + difference.b * difference.b +
               difference.a * difference.a < tolerance;
}

}  // namespace

void TileView::OnCreate() {
    boxCollider = GetComponent<Engine::TapArea>();
    sortingGroup = GetComponent<Engine::SortingGroup>();
    tileViewComponents = GetComponent<TileViewComponents>();
    tileAnimator = GetComponent<Engine::Animator>();
    ASSERT_PRESENT(boxCollider, tileViewComponents);

    baseSize2D = GetSize2D();   // SetLayoutBounds() changes the scale later
    coloredRenderers = {tileViewComponents->tileRenderer, tileViewComponents->watermark};
    std::ranges::copy(tileViewComponents->envelopeRenderers.GetAllRenderers(), std::back_inserter(coloredRenderers));
}

void TileView::OnDestroy() {
    DropCommands();
    if (upperLayerTransform) upperLayerTransform->GetObject().Destroy();
    DestroyReplacedTile();
}

// Creates a new CommandQueue for each member. Copies of a single queue would share their commands.
void TileView::DropCommands() {
    for (auto* dropped : {&queue, &highlightQueue, &dartQueue}) *dropped = {};
}

void TileView::DestroyReplacedTile() {
    if (replacedTile) replacedTile->GetObject().Destroy();
    replacedTile = nullptr;
}

void TileView::OnUpdate() {
    const double delta = Engine::Clock::GetDelta();
    for (const auto* running : {&queue, &highlightQueue, &dartQueue}) {
        if (running->Any()) running->Update(delta);
    }
    if (upperLayerTransform) {   // for example the lid of a trunk, which moves with the trunk
        upperLayerTransform->SetPosition(GetTransform().GetPosition());
        upperLayerTransform->SetLocalScale(GetTransform().GetLocalScale());
    }
}

void TileView::Init(GameController& controller, const TileRef& model, Handle<TileView> replaced) {
    gameController = controller;
    Init(controller.GetTileSet(), model, replaced);
}

// Shows the tile `model`. If that tile is a booster that replaces an ordinary one, `replaced` is the view of the ordinary tile.
void TileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    Assert::IsNotNull(tileSet, "setData != null");
    setData = tileSet;
    tileViewComponents->hintRenderer->SetSprite(setData->hintSprite);

    tileModel = model;
    SetBounds(model->GetBounds());
    SetLayoutBounds(model->GetBaseBounds());   // smaller than the other bounds if the tile is a trunk
    SetStoneType(model->GetStoneType());
    SetBlocked(model->IsBlocked(), /*animated=*/false);
    SetCovered(model->IsCovered());
    SetNeighboursFlags(model->GetNeighbourFlags());
    FitShadow();

    replacedTile = replaced;
    initialBounds = bounds;   // for ReturnToPlace(), after an undo
    lift = 0;   // the view may have been used on another board before
}

// Trunks are larger than in the level's layout, because their lid and luggage need space. So they need a longer shadow than other
// tiles, which is also shifted sideways.
void TileView::FitShadow() {
    const TileSize addedSize = bounds.size - layoutBounds.size;   // in half tiles; 0 unless the tile is a trunk
    Engine::Transform& shadow = tileViewComponents->shadowRenderer->GetTransform();
    shadow.SetLocalScale({1, 1 + addedSize.height * 0.5f, 0});
    if (addedSize.width < 1) return;
    // These distances, in world units, fit the shadow to the pictures of the trunks.
    constexpr float shiftPerAddedTile = 1, shiftOfAllTrunks = -OrdinarySize.x / 1.5f;
    const int addedTiles = addedSize.width / 2;
    // AddLocalX() moves the shadow from where it is. This only happens once, because views of trunks aren't reused.
    TransformExtension::AddLocalX(shadow, addedTiles * shiftPerAddedTile + shiftOfAllTrunks);
}

void TileView::SetTileSet(const TileSetRef& tileSet) {
    setData = tileSet;
    UpdateTileView();
}

void TileView::UpdateTileView() {
    if (IsCracked()) tileViewComponents->tileRenderer->SetSprite(setData->dartedSprite);
}

// Moves the tile to its place on the board. Bounds are counted in half tiles, because tiles can lie between two others.
void TileView::SetBounds(const TileBounds& newBounds) {
    bounds = newBounds;
    GetObject().SetName(bounds.ToString());
    const Vector3 upperLeftCorner = GameView::GetLocalPositionForTilePosition(bounds.position, *setData, baseSize2D);
    const float widthInTiles = bounds.size.width * 0.5f, heightInTiles = bounds.size.height * 0.5f;
    const float width = widthInTiles * OrdinarySize.x, height = heightInTiles * OrdinarySize.y;
    GetTransform().SetLocalPosition(upperLeftCorner + Vector3(width / 2, -height / 2, 0));
}

void TileView::SetLayoutBounds(const TileBounds& newBounds) {
    layoutBounds = newBounds;
    GetTransform().SetLocalScale(ScaleForBounds(layoutBounds));
}

Vector3 TileView::ScaleForBounds(const TileBounds& sizeBounds) {
    return {sizeBounds.size.width / 2.0f, sizeBounds.size.height / 2.0f, 1};
}

Engine::Vector2 TileView::GetSize2D() const { return OrdinarySize * Engine::Vector2(GetTransform().GetLocalScale()); }

// Some tiles are in an envelope, which the player has to open first. In the code, it is called a stone.
void TileView::SetStoneType(StoneType newStoneType) {
    stoneType = newStoneType;
    EnvelopeRenderers& envelope = tileViewComponents->envelopeRenderers;
    envelope.SetSprites(setData->GetSpritesForEnvelope(stoneType));
    envelope.go->SetActive(TileData::IsEnvelopeStoneType(stoneType));
}

// Envelopes are open on the sides from which the player can take out the tile. A neighbour closes its side.
void TileView::SetNeighboursFlags(NeighbourFlags sides) {
    if (!TileData::IsEnvelopeStoneType(stoneType)) return;
    for (const NeighbourFlags side : envelopeSides) {
        const bool isOpen = (sides & side) == NeighbourFlags::None && !IsCovered();
        tileViewComponents->envelopeRenderers.SetOpenSide(side, isOpen);
    }
}

void TileView::SetBlocked(bool blocked, bool animated) {
    isBlocked = blocked;
    tileViewComponents->envelopeRenderers.SetSealed(blocked);
    UpdateDimming(blocked, animated);
}

bool TileView::HasHighlightBooster() const {
    const auto* model = gameController ? gameController->GetModel().get() : nullptr;
    return model && std::ranges::any_of(model->GetBoosters(), [](BoostTypes booster) {
        return booster == BoostTypes::HighlightPlayableTiles || booster == BoostTypes::LuckyStreakHighlight;
    });
}

// A booster highlights the free tiles, by dimming those that are blocked. It begins when its light moves over the board, which sets
// areBlockedTilesDimmed. Blocks can never be taken, so they aren't dimmed.
void TileView::UpdateDimming(bool blocked, bool animated) {
    const bool isDimmed = blocked && !tileModel->Is<BlockTileModel>() && GameView::areBlockedTilesDimmed && HasHighlightBooster();
    const Color target = isDimmed ? ColorGreyedOut : ColorNormal;
    if (!IsSame(color, target)) {
        if (animated) {
            queue.Enqueue(Commands::TintTo(GetColorRef(), target, 0.2, Ease::InOutSin()));
        } else {
            SetColor(target);
        }
    }
    if (replacedTile) replacedTile->UpdateDimming(blocked, /*animated=*/false);   // still visible in the place of this tile
}

// Called with true when the tile begins to leave the board, and with false when undo brings it back.
void TileView::SetMarkedAsDestroyed(bool isMarked) {
    isMarkedAsDestroyed = isMarked;
    // At the start of a level, a booster is hidden: players see an ordinary tile in its place. If they match that tile before the
    // booster has replaced it, the booster has to appear now.
    const bool isHiddenBooster = replacedTile != nullptr;
    if (isMarked && isHiddenBooster) {
        DestroyReplacedTile();
        GetObject().SetActive(true);
    }
}

void TileView::SetShadowType(ShadowType newShadowType) {
    shadowType = newShadowType;
    tileViewComponents->shadowRenderer->SetSprite(setData->GetSpriteForShadowType(shadowType));
}

void TileView::SetUpperLayerTransform(Handle<Engine::Transform> transform) {
    upperLayerTransform = transform;
    SetSortingOrder(GetSortingOrder());
}

int TileView::GetSortingOrder() const { return sortingGroup->sortingOrder; }

// Decides over which other tiles this one is drawn: over all those with a lower order.
void TileView::SetSortingOrder(int order) {
    sortingGroup->sortingOrder = order;
    // The shadow is drawn below all tiles of this layer, but over the layer below.
    tileViewComponents->shadowRenderer->SetSortingOrder(order - GameView::OrdersOfLayer / 2);
    // If this tile is a booster that hasn't appeared yet, players see an ordinary tile in its place.
    if (replacedTile) replacedTile->SetSortingOrder(order);
    // An open trunk has a lid, which lies beside it and is a picture of its own.
    if (upperLayerTransform) upperLayerTransform->GetComponent<Engine::Graphic>()->SetSortingOrder(order);
}

void TileView::Lift(int by) {
    const int orderWithoutLift = GetSortingOrder() - lift;
    lift = by;
    SetSortingOrder(orderWithoutLift + lift);
}

std::string_view TileView::GetSortingLayer() const { return Engine::GetSortingLayerName(sortingGroup->sortingLayer); }

void TileView::SetSortingLayer(std::string_view layer) {
    sortingGroup->sortingLayer = Engine::GetSortingLayer(layer);
    tileViewComponents->shadowRenderer->SetSortingLayer(sortingGroup->sortingLayer);
    if (replacedTile) replacedTile->SetSortingLayer(layer);
}

void TileView::SetColor(Color newColor) {
    if (replacedTile) replacedTile->SetColor(newColor);   // it is still visible in the place of this tile
    if (IsSame(color, newColor)) return;
    color = newColor;
    UpdateColor();
}

void TileView::UpdateColor() {
    for (const auto& renderer : coloredRenderers) renderer->SetColor(color);
}

CommandLibrary::Ref<Color> TileView::GetColorRef() {
    return CommandLibrary::Ref(Handle<TileView>(this), &TileView::GetColor, &TileView::SetColor);
}

// A watermark is a firefly on the tile, which players collect for a small task. The task decides how it looks.
void TileView::SetWatermark(bool isEnabled) {
    const auto mark = tileViewComponents->watermark;
    if (isEnabled) {
        WatermarkTileView::LoadSkin([mark](const Engine::SpriteRef& skin) {
            if (mark) mark->SetSprite(skin);
        });
    }
    mark->GetObject().SetActive(isEnabled);
}

void TileView::UpdateWatermark() { tileViewComponents->watermark->GetObject().SetActive(tileModel->watermark); }

bool TileView::HasWatermark() const { return tileViewComponents->watermark->GetObject().IsActive(); }

std::vector<Handle<Engine::SpriteRenderer>> TileView::GetRenderers() const {
    std::vector renderers = coloredRenderers;
    renderers.push_back(tileViewComponents->shadowRenderer);   // isn't tinted with the tile
    return renderers;
}

// Reports each tap to analytics, even if the tile can't be tapped now. A tap on a blocked tile shakes it.
void TileView::OnPointerDown(const Engine::PointerEvent& event) {
    using namespace AnalyticsDataDispatching;
    const TileUserInputStatus status = GetUserInputStatus();
    if (const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>()) {
        const Engine::Vector2 position = event.touch.position;
        AnalyticsUserInputData touch;
        touch.SetAction("OnPointerDown")
            .SetTouchPos(fmt::format("({:.2f}, {:.2f})", position.x, position.y))
            .SetComponentPath(TransformExtension::GetScenePath(GetTransform()))
            .SetTilePosition(bounds.ToString())
            .SetTileType(fmt::format("Corvex.Zuzivaz.{}", GetTypeName()))   // with the namespaces of the type
            .SetStatus(Engine::ToName(status));
        analytics->FireTileTouched(std::move(touch), AnalyticsFireMode::LevelCache);
    }
    if (status == TileUserInputStatus::IsTouchable || status == TileUserInputStatus::IsBlockedByModel) {
        gameController->OnTileClicked(*this);
    }
}

TileView::TileUserInputStatus TileView::GetUserInputStatus() const {
    if (!isInteractable) return TileUserInputStatus::IsBlockedByAnimation;
    if (gameController->GetBlockInput()) return TileUserInputStatus::IsBlockedByController;
    return IsBlocked() ? TileUserInputStatus::IsBlockedByModel : TileUserInputStatus::IsTouchable;
}

void TileView::EnableClick() { boxCollider->SetEnabled(true); }
void TileView::DisableClick() { boxCollider->SetEnabled(false); }

}  // namespace Corvex::Zuzivaz
