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
    const Color by = {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a};
    return by.r * by.r + by.g * by.g + by.b * by.b + by.a * by.a < 9.9999994e-11f;
}

}  // namespace

void TileView::OnCreate() {
    boxCollider = GetComponent<Engine::TapArea>();
    sortingGroup = GetComponent<Engine::SortingGroup>();
    tileViewComponents = GetComponent<TileViewComponents>();
    tileAnimator = GetComponent<Engine::Animator>();
    ASSERT_PRESENT(boxCollider, tileViewComponents);

    baseSize2D = GetSize2D();
    coloredRenderers = {tileViewComponents->tileRenderer, tileViewComponents->watermark};
    std::ranges::copy(tileViewComponents->envelopeRenderers.GetAllRenderers(), std::back_inserter(coloredRenderers));
}

void TileView::OnDestroy() {
    DropCommands();
    if (upperLayerTransform) upperLayerTransform->GetObject().Destroy();
    DestroyOldTile();
}

// Creates a new CommandQueue for each member. Copies of a single queue would share their commands.
void TileView::DropCommands() {
    for (auto* dropped : {&queue, &highlightQueue, &dartQueue}) *dropped = {};
}

void TileView::DestroyOldTile() {
    if (oldTileView) oldTileView->GetObject().Destroy();
    oldTileView = nullptr;
}

void TileView::OnUpdate() {
    const double delta = Engine::Clock::GetDelta();
    for (const auto* running : {&queue, &highlightQueue, &dartQueue}) {
        if (running->Any()) running->Update(delta);
    }
    if (upperLayerTransform) {
        upperLayerTransform->SetPosition(GetTransform().GetPosition());
        upperLayerTransform->SetLocalScale(GetTransform().GetLocalScale());
    }
}

void TileView::Init(GameController& controller, const TileRef& model, Handle<TileView> oldTile) {
    gameController = controller;
    Init(controller.GetSetData(), model, oldTile);
}

void TileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile) {
    Assert::IsNotNull(tileSet, "setData != null");
    setData = tileSet;
    tileViewComponents->hintRenderer->SetSprite(setData->hintSprite);

    tileModel = model;
    SetBounds(model->GetBounds());
    SetBasicBounds(model->GetBaseBounds());
    SetStoneType(model->GetStoneType());
    SetBlocked(model->IsBlocked(), false);
    SetCovered(model->IsCovered());
    SetNeighboursFlags(model->GetNeighbourFlags());
    FitShadow();

    oldTileView = oldTile;
    originalBounds = bounds;
    lift = 0;   // the view may have been used on another board before
}

// Gives a longer shadow to tiles that are larger than in the level's layout, for example to trunks.
void TileView::FitShadow() {
    const TileSize growth = bounds.size - basicBounds.size;
    Engine::Transform& shadow = tileViewComponents->shadowRenderer->GetTransform();
    shadow.SetLocalScale({1, 1 + growth.height * 0.5f, 0});
    if (growth.width >= 1) TransformExtension::AddLocalX(shadow, growth.width / 2 - Size.x / 1.5f);
}

void TileView::SetTileSet(const TileSetRef& tileSet) {
    setData = tileSet;
    UpdateTileView();
}

void TileView::UpdateTileView() {
    if (IsDarted()) tileViewComponents->tileRenderer->SetSprite(setData->dartedSprite);
}

void TileView::SetBounds(const TileBounds& newBounds) {
    bounds = newBounds;
    GetObject().SetName(bounds.ToString());
    const Vector3 corner = GameView::GetLocalPositionForTilePosition(bounds.position, *setData, baseSize2D);
    const Vector3 toMiddle = {bounds.size.width * 0.5f * Size.x * 0.5f, -bounds.size.height * 0.5f * Size.y * 0.5f, 0};
    GetTransform().SetLocalPosition(corner + toMiddle);
}

void TileView::SetBasicBounds(const TileBounds& newBounds) {
    basicBounds = newBounds;
    GetTransform().SetLocalScale(ScaleForBounds(basicBounds));
}

Vector3 TileView::ScaleForBounds(const TileBounds& sizeBounds) {
    return {sizeBounds.size.width / 2.0f, sizeBounds.size.height / 2.0f, 1};
}

Engine::Vector2 TileView::GetSize2D() const { return Size * Engine::Vector2(GetTransform().GetLocalScale()); }

void TileView::SetStoneType(StoneType newStoneType) {
    stoneType = newStoneType;
    EnvelopeRenderers& envelope = tileViewComponents->envelopeRenderers;
    envelope.SetSprites(setData->GetSpritesForEnvelope(stoneType));
    envelope.go->SetActive(TileData::IsEnvelopeStoneType(stoneType));
}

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
    UpdateHighlight(blocked, animated);
}

bool TileView::HasHighlightBooster() const {
    const auto* model = gameController ? gameController->GetModel().get() : nullptr;
    return model && std::ranges::any_of(model->GetBoosters(), [](BoostTypes booster) {
        return booster == BoostTypes::HighlightPlayableTiles || booster == BoostTypes::LuckyStreakHighlight;
    });
}

void TileView::UpdateHighlight(bool blocked, bool animated) {
    const bool isDimmed = blocked && !tileModel->Is<BlockTileModel>() && GameView::HighlightOn && HasHighlightBooster();
    const Color target = isDimmed ? ColorGreyedOut : ColorNormal;
    if (!IsSame(color, target)) {
        if (animated) {
            queue.Enqueue(Commands::TintTo(GetColorRef(), target, 0.2, Ease::InOutSin()));
        } else {
            SetColor(target);
        }
    }
    if (oldTileView) oldTileView->UpdateHighlight(blocked, false);
}

void TileView::SetMarkedAsDestroyed(bool isMarked) {
    isMarkedAsDestroyed = isMarked;
    if (!isMarked || !oldTileView) return;
    DestroyOldTile();   // the player has taken this tile before the old tile was replaced on the screen
    GetObject().SetActive(true);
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

void TileView::SetSortingOrder(int order) {
    sortingGroup->sortingOrder = order;
    tileViewComponents->shadowRenderer->SetSortingOrder(order - GameView::OrdersOfLayer / 2);
    if (oldTileView) oldTileView->SetSortingOrder(order);
    if (upperLayerTransform) upperLayerTransform->GetComponent<Engine::Graphic>()->SetSortingOrder(order);
}

void TileView::Lift(int by) { SetSortingOrder(GetSortingOrder() + by - std::exchange(lift, by)); }

std::string_view TileView::GetSortingLayer() const { return Engine::GetSortingLayerName(sortingGroup->sortingLayer); }

void TileView::SetSortingLayer(std::string_view layer) {
    sortingGroup->sortingLayer = Engine::GetSortingLayer(layer);
    tileViewComponents->shadowRenderer->SetSortingLayer(sortingGroup->sortingLayer);
    if (oldTileView) oldTileView->SetSortingLayer(layer);
}

void TileView::SetColor(Color newColor) {
    if (oldTileView) oldTileView->SetColor(newColor);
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
    std::vector renderers = {tileViewComponents->tileRenderer, tileViewComponents->shadowRenderer};
    std::ranges::copy(tileViewComponents->envelopeRenderers.GetAllRenderers(), std::back_inserter(renderers));
    std::ranges::copy(coloredRenderers, std::back_inserter(renderers));
    return renderers;
}

void TileView::OnPointerDown(const Engine::PointerEvent& event) {
    using namespace AnalyticsDataDispatching;
    const TileUserInputStatus status = GetUserInputStatus();
    if (const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>()) {
        const Engine::Vector2 place = event.touch.position;
        AnalyticsUserInputData touch;
        touch.SetAction("OnPointerDown")
            .SetTouchPos(fmt::format("({:.2f}, {:.2f})", place.x, place.y))
            .SetComponentPath(TransformExtension::GetSceneObjectDepth(GetTransform()))
            .SetTilePosition(bounds.ToString())
            .SetTileType(fmt::format("Corvex.Zuzivaz.{}", GetTypeName()))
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
