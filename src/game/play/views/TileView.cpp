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

// Shows a tile. `model` describes it, and `tileSet` contains the pictures that the player has chosen for their tiles. If the tile
// is a booster, such as a bomb, `replaced` is an ordinary tile: players see it first, and later the booster takes its place.
void TileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    Assert::IsNotNull(tileSet, "setData != null");
    setData = tileSet;
    tileViewComponents->hintRenderer->SetSprite(setData->hintSprite);   // a glow, which appears when the player uses a hint

    tileModel = model;
    SetBounds(model->GetBounds());
    SetLayoutBounds(model->GetBaseBounds());     // smaller than the other bounds if the tile is a trunk
    SetStoneType(model->GetStoneType());         // whether the tile is in an envelope
    SetBlocked(model->IsBlocked(), /*animated=*/false);
    SetCovered(model->IsCovered());              // by a tile that lies on it
    SetNeighboursFlags(model->GetNeighbourFlags());   // an envelope is closed on the sides with neighbours
    FitShadow();

    replacedTile = replaced;
    initialBounds = bounds;   // if the player undoes a match, the tile returns there
    lift = 0;                 // the view may have been used on another board before
}

// Only trunks need another shadow than the one in their template. They are larger on the screen (`bounds`) than in the level's
// layout (`layoutBounds`), because their lid and luggage need space. For all other tiles, `addedSize` is 0, and nothing changes.
void TileView::FitShadow() {
    const TileSize addedSize = bounds.size - layoutBounds.size;   // in half tiles
    Engine::Transform& shadow = tileViewComponents->shadowRenderer->GetTransform();
    const float length = 1 + addedSize.height * 0.5f;
    shadow.SetLocalScale({1, length, 0});
    const bool isTrunk = addedSize.width >= 1;
    if (!isTrunk) return;
    // These distances, in world units, fit the shadow to the pictures of the trunks.
    constexpr float shiftPerAddedTile = 1, shiftOfAllTrunks = -OrdinarySize.x / 1.5f;
    const int addedTiles = addedSize.width / 2;
    const float shift = addedTiles * shiftPerAddedTile + shiftOfAllTrunks;
    TransformExtension::AddLocalX(shadow, shift);   // moves it from its place in the template; only happens once for each trunk
}

void TileView::SetTileSet(const TileSetRef& tileSet) {
    setData = tileSet;
    UpdateTileView();
}

void TileView::UpdateTileView() {
    if (IsCracked()) tileViewComponents->tileRenderer->SetSprite(setData->dartedSprite);
}

// Moves the tile to its place on the board. Bounds are counted in half tiles, because tiles can lie between two others.
// `baseSize2D` is the same as `OrdinarySize`, unless somebody scales the template of a tile.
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

// Some tiles are in an envelope, which opens when the sides of the tile are free. The "stone type" of a tile says which kind of
// envelope it has, if any.
void TileView::SetStoneType(StoneType newStoneType) {
    stoneType = newStoneType;
    const bool hasEnvelope = TileData::IsEnvelopeStoneType(stoneType);   // friendly tiles have a picture of their own instead
    EnvelopeRenderers& envelope = tileViewComponents->envelopeRenderers;
    envelope.SetSprites(setData->GetSpritesForEnvelope(stoneType));
    envelope.go->SetActive(hasEnvelope);   // the object that contains all pictures of the envelope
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

// Returns true if the player uses a flashlight, which highlights the free tiles. There are two kinds: players own some, and get
// others as a reward for several wins in a row.
bool TileView::HasHighlightBooster() const {
    const auto* model = gameController ? gameController->GetModel().get() : nullptr;
    return model && std::ranges::any_of(model->GetBoosters(), [](BoostTypes booster) {
        return booster == BoostTypes::HighlightPlayableTiles || booster == BoostTypes::LuckyStreakHighlight;
    });
}

// The flashlight is a booster that highlights the free tiles, by dimming those that are blocked. It does so as soon as
// areBlockedTilesDimmed is true: in the first level from the start, and in others when its light begins to move over the board.
// Blocks can never be taken, so they aren't dimmed.
TileView::Color TileView::ChooseColor(bool blocked) const {
    const bool isDimmed = blocked && !tileModel->Is<BlockTileModel>() && GameView::areBlockedTilesDimmed && HasHighlightBooster();
    return isDimmed ? ColorGreyedOut : ColorNormal;
}

void TileView::UpdateDimming(bool blocked, bool animated) {
    const Color target = ChooseColor(blocked);
    if (!IsSame(color, target)) {
        if (animated) {
            queue.Enqueue(Commands::TintTo(GetColorRef(), target, 0.2, Ease::InOutSin()));
        } else {
            SetColor(target);
        }
    }
    if (replacedTile) replacedTile->UpdateDimming(blocked, /*animated=*/false);   // still visible in the place of this tile
}

// Called with true when the tile begins to leave the board, for example because the player has matched it. Called with false when
// it comes back after an undo.
void TileView::SetMarkedAsDestroyed(bool isMarked) {
    isMarkedAsDestroyed = isMarked;
    // If this tile is a booster, players see an ordinary tile in its place at first. They may tap it before the booster has
    // replaced it. Then the booster has to appear now, because it is the tile that leaves the board.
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

// The tile is drawn over all tiles with a lower order.
void TileView::SetSortingOrder(int order) {
    sortingGroup->sortingOrder = order;
    // Tiles can lie on other tiles. Each layer of tiles has 100 orders. The shadow is below all tiles of its layer, which use the
    // upper half of these orders, and above all tiles of the layer below.
    tileViewComponents->shadowRenderer->SetSortingOrder(order - GameView::OrdersOfLayer / 2);
    // If this tile is a booster that hasn't appeared yet, players see an ordinary tile in its place.
    if (replacedTile) replacedTile->SetSortingOrder(order);
    // An open trunk has a lid, which lies beside it and is a picture of its own.
    const auto& lid = upperLayerTransform;
    if (lid) lid->GetComponent<Engine::Graphic>()->SetSortingOrder(order);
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
