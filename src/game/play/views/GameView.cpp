#include "game/play/views/GameView.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/AddressableManager.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/scene/RectExtensions.h"
#include "game/play/GameController.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/hud/TimeEffects.h"
#include "game/play/views/FaceTileView.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Engine::Vector2;
using Engine::Vector3;

namespace {

constexpr int bannerMargin = 100;   // in canvas units

constexpr int contentRetries = 3;
constexpr double contentTimeout = 30;

}  // namespace

REGISTER_COMPONENT(GameView)

Engine::Event<> GameView::cleared;

void GameView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, faceTileTemplate, teddyTileTemplate, goldTileTemplate, blockTileTemplate, specialTileTemplate,
             trunkTileTemplate, luggageTileTemplate, trunkLidTemplate, spriteOpaqueMaterial, timeEffectTemplate,
             specialTileParticles, flashlightBaseAnimator, flashlightBackgroundAnimatorTemplate);
}

void GameView::OnCreate() {
    Assert::IsNotNull(flashlightBaseAnimator, "flashlightBaseAnimator");
    Assert::IsNotNull(flashlightBackgroundAnimatorTemplate, "flashlightBackgroundAnimatorTemplate");
}

// On narrow screens, the board gets smaller.
void GameView::FitScreen() {
    screenShape = CanvasScalerInitializer::GetScaleFactor();
    const bool isNarrow = screenShape > 0 && screenShape < 1;
    spawnTransformDefaultScale = spawnTransformFullScale * (isNarrow ? screenShape : 1);
}

bool GameView::FollowScreen() {
    if (!spawnTransform || screenShape == CanvasScalerInitializer::GetScaleFactor()) return false;
    const Vector3 before = spawnTransformDefaultScale;
    FitScreen();
    // Doesn't center the board again, because the tiles that are left would move to the middle.
    SetSpawnTransformTileOffset(spawnTransformTileOffset * spawnTransformDefaultScale / before);
    return true;
}

void GameView::OnDisable() {
    DeleteTiles();
    DeleteBG();
}

void GameView::Init(GameController& controller, const std::shared_ptr<GameModel>& newModel, bool updateSpawnTransform,
                    std::function<void()> animationCallback, bool isShuffle) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    if (!isShuffle) HighlightOn = tutorials.IsRunningFTUE<class FirstLvlFTUE>();
    Assert::IsNotNull(newModel, "model != null");

    if (const auto bar = controller.GetPowerUpManager()) {
        const bool highlights = std::ranges::any_of(newModel->GetBoosters(), [](BoostTypes booster) {
            return booster == BoostTypes::HighlightPlayableTiles || booster == BoostTypes::LuckyStreakHighlight;
        });
        if (bar->GetHighlight()) bar->GetHighlight()->SetEnabled(!highlights);
        tutorials.HandlePowerupBlocking([bar](bool lockerUI) { bar->SetBlockForFTUE(true, lockerUI); },
                                        [bar] { bar->SetBlockForFTUE(false, true); });
    }

    gameController = controller;
    SetSetData(controller.GetSetData());
    useTileSetBackground = controller.IsTileSetMode();
    UpdateBG();
    counter = 0;
    spawnTransform = GetTransform();
    model = newModel;
    if (updateSpawnTransform) {
        FitScreen();
        SetSpawnTransformPosition();
    }
    GenerateTiles(std::move(animationCallback));
    UpdateTileShadows();
}

// --- Positions

Vector2 GameView::GetTileSize2D() const { return faceTileTemplate->GetSize2D(); }

Vector3 GameView::GetLocalPositionForTilePosition(TilePosition position, const TileSetData& setData, Vector2 tileSize) {
    const Vector2 place = Vector2(position.x, -position.y) * 0.5f * tileSize;
    const Vector3 lift = setData.GetDepthOffset() * static_cast<float>(position.z);
    return Vector3(place, -0.01f * (position.x + position.y)) + lift;
}

Vector3 GameView::GetLocalPositionForTilePosition(TilePosition position) const {
    return GetLocalPositionForTilePosition(position, *tileSetData, GetTileSize2D());
}

Vector3 GameView::GetLocalPositionForTilePositionWithoutZ(TilePosition position) const {
    return {Vector2(GetLocalPositionForTilePosition(position)), 0};
}

Vector3 GameView::GetLocalPositionForTile(const TileModel& tile) const {
    return GetLocalPositionForTilePosition(tile.GetBounds().position);
}

Vector3 GameView::GetLocalPositionForVector3(Vector3 vector, Vector3 zVector) const {
    const Vector2 tileSize = GetTileSize2D(), lift = Vector2(zVector) * Vector2(tileSetData->GetDepthOffset());
    return {(vector.x * tileSize.x + lift.x) * 0.5f, (lift.y - vector.y * tileSize.y) * 0.5f, 0};
}

float GameView::TileDistanceToCenter(TilePosition position) {
    return glm::length(Vector2(position.x, position.y) - Vector2(8, 8));
}

void GameView::SetSpawnTransformPosition() {
    if (!model || model->GetAvailableTiles().empty()) return;
    SetSpawnTransformTileOffset({0, 0, 0});

    minX = minY = std::numeric_limits<int>::max();
    maxX = maxY = std::numeric_limits<int>::min();
    int leftTop = 0, upperTop = 0;   // highest layers at the left edge and at the upper edge
    for (const auto& tile : model->GetAvailableTiles()) {
        const TilePosition at = tile->GetBounds().position;
        if (at.x <= minX) leftTop = at.x < minX ? at.z : std::max(leftTop, at.z);
        if (at.y <= minY) upperTop = at.y < minY ? at.z : std::max(upperTop, at.z);
        minX = std::min(minX, at.x);
        maxX = std::max(maxX, at.x);
        minY = std::min(minY, at.y);
        maxY = std::max(maxY, at.y);
    }

    constexpr float edge = 0.0625f;
    const Vector2 tileSize = GetTileSize2D();
    const Vector3 depth = tileSetData->GetDepthOffset();
    const Vector3 corners = GetLocalPositionForTilePosition({minX + maxX, minY + maxY, 0});
    const float toLeft = (depth.x + edge) * std::max(0, leftTop - 1) - edge;
    const float up = -edge - (depth.y - edge) * std::max(0, upperTop - 1);
    const Vector3 middle = corners * 0.5f + Vector3(toLeft + tileSize.x * 0.5f, -up - tileSize.y * 0.5f, 0);
    SetSpawnTransformTileOffset(-spawnTransformDefaultScale * middle);
}

void GameView::SetSpawnTransformTileOffset(Vector3 offset) {
    spawnTransformTileOffset = offset;
    UpdateViewTransform();
}

void GameView::SetBannerSize(float size) {
    bannerSize = size == 0 ? 0 : size + bannerMargin;
    UpdateViewTransform();
}

void GameView::UpdateViewTransform() {
    if (!spawnTransform) return;
    const float screenHeight = Engine::Screen::GetSize().y / Engine::Canvas::GetScaleFactor();
    Vector3 scale = spawnTransformDefaultScale * (1 - bannerSize / screenHeight);
    if (bannerSize != 0) scale -= GameController::IsWideScreen() ? 0.05f : 0.035f;
    Vector3 position = spawnTransformTileOffset * (scale.y / spawnTransformDefaultScale.y);
    if (bannerSize != 0) position.y += bannerSize / 200 - 0.8f;
    spawnTransform->SetLocalScale(scale);
    spawnTransform->SetLocalPosition(position);
}

Vector2 GameView::GetCorrectedCameraPoint(Engine::Rect cameraRect) const {
    if (!boardBg) return cameraRect.GetCenter();
    const Engine::Rect background = boardBg->GetWorldBounds();
    const Vector2 freedom = glm::max(background.size - cameraRect.size, Vector2(0));   // 0 if the camera sees the whole background
    const Engine::Rect allowed = {background.GetCenter() - freedom * 0.5f, freedom};
    const float banner = std::max(bannerSize - bannerMargin, 0.0f);
    // Moves the board up if there is an ad below it. Otherwise moves it down, away from the interface at the top.
    const Vector2 cameraOffset = {0, (bannerMargin - banner) / 200};
    return Extension::RectExtensions::ClosestPoint(allowed, cameraRect.GetCenter() + cameraOffset);
}

// --- Appearance

void GameView::SetSetData(TileSetRef setData) {
    tileSetData = std::move(setData);
    for (const auto& tile : GetNonNullTiles()) tile->SetTileSet(tileSetData);
}

void GameView::SetTileSetTo(int tileSetId) {
    auto* configuration = FindConfiguration();
    if (!configuration) return;
    const RuntimeTileSetAddressable tileSet(configuration->GetTileSetName(tileSetId));
    const auto show = [view = Handle(this)](TileSetRef data) {
        if (view) view->SetSetData(std::move(data));
    };
    tileSet.GetDataAsync(show, [] {}, contentRetries, contentTimeout);
}

void GameView::UpdateTileShadows() {
    for (const auto& tile : GetNonNullTiles()) {
        if (tile->IsDarted()) continue;
        const bool isOnTile = tile->GetBounds().position.z > 0;
        tile->SetShadowType(isOnTile ? ShadowType::OnTileWithLowerTileToRight : ShadowType::OnGroundWithTileOnLeft);
    }
}

void GameView::DeselectAllTiles() {
    for (const auto& tile : GetNonNullTiles()) {
        if (tile->IsSelected()) tile->ShowDeselect();
    }
}

void GameView::SetActivePauseMode(bool active) {
    for (const auto& tile : GetNonNullTiles()) {
        if (auto* face = dynamic_cast<FaceTileView*>(tile.Get())) face->SetActiveFace(!active);
    }
}

std::string GameView::FindBackground(bool isOfTileSet) {
    auto* configuration = FindConfiguration();
    if (!configuration) return "";
    if (isOfTileSet) return TileSetAddressable(configuration->GetSelectedTileSetName()).GetTileSetBackgroundTemplateAddress();
    const CityAddressable city(configuration->GetSelectedCityName());
    const std::string newer = city.GetCityNewBackgroundTemplateAddress();
    return DataFramework::Get<AddressableManager>()->HasKey(newer) ? newer : city.GetCityBackgroundTemplateAddress();
}

void GameView::UpdateBG() {
    isBoardBgDownloadFinished = false;
    const auto show = [view = Handle(this)](Engine::SceneObject& background) {
        if (view) view->ShowBG(background);
    };
    const auto goWithout = [view = Handle(this)] {
        if (!view) return;
        view->DeleteBG();
        view->isBoardBgDownloadFinished = true;
    };
    const std::string address = FindBackground(useTileSetBackground);
    if (address.empty()) return goWithout();
    DataFramework::Get<AddressableManager>()->LoadAddressableAsset<Engine::SceneObject>(address, show, goWithout,
                                                                                        contentRetries, contentTimeout);
}

void GameView::ShowBG(Engine::SceneObject& background) {
    isBoardBgDownloadFinished = true;
    const Handle picture = background.GetComponentInChildren<Engine::SpriteRenderer>(true);
    if (boardBg && boardBg == picture) return;   // the background hasn't changed
    DeleteBG();
    boardBg = picture;
    background.SetName("LevelBackground");
    background.GetTransform().SetParent(GetTransform().GetParent(), false);
    const Vector3 place = background.GetTransform().GetLocalPosition();
    background.GetTransform().SetLocalPosition({Vector2(place), 1});
    for (const auto& part : background.GetComponentsInChildren<Engine::SpriteRenderer>(true)) {
        part->SetMaterial(spriteOpaqueMaterial);
    }
    if (!flashlightBackgroundAnimatorTemplate) return;
    flashlightBackgroundAnimator =
        Engine::SceneObject::Instantiate(flashlightBackgroundAnimatorTemplate, &background.GetTransform());
}

void GameView::DeleteBG() {
    if (boardBg) boardBg->GetObject().Destroy();
    boardBg = nullptr;
    flashlightBackgroundAnimator = nullptr;
}

}  // namespace Corvex::Zuzivaz
