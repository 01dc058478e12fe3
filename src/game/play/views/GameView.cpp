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
#include "game/foundation/commands/Commands.h"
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
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector2;
using Engine::Vector3;

namespace {

constexpr int bannerMargin = 100;   // in canvas units
constexpr float canvasUnitsPerWorldUnit = 100;

// While there is an ad, the board is moved up by half the ad's height minus `bannerShiftOffset` (in world units). The board's scale
// gets smaller by the ad's share of the screen's height, and by one of the other two values.
constexpr float bannerShiftOffset = 0.8f, bannerShrinkOnWideScreens = 0.05f, bannerShrink = 0.035f;

constexpr int contentRetries = 3;
constexpr double contentTimeout = 30;

// Tiles can lie on other tiles. Each layer is drawn a bit further to the left and up than the layer below, by `layerOffset`. So
// high tiles at the left or upper edge make the board look larger there. This shifts its middle by about half of the offset for
// each layer. Returns the whole shift. An exact value isn't needed, because it is only used to center the board.
Vector2 GetShiftByLayers(Vector2 layerOffset, int highestLayerAtLeft, int highestLayerAtTop) {
    constexpr Vector2 shiftOfFirstLayer = {-0.0625f, 0.0625f};   // also used for edges without high tiles
    const Vector2 shiftOfTwoLayers = layerOffset;                // half of two offsets
    const Vector2 shiftOfFurtherLayer = shiftOfTwoLayers - shiftOfFirstLayer;
    const int furtherLayersAtLeft = std::max(0, highestLayerAtLeft - 1);
    const int furtherLayersAtTop = std::max(0, highestLayerAtTop - 1);
    return shiftOfFirstLayer + shiftOfFurtherLayer * Vector2(furtherLayersAtLeft, furtherLayersAtTop);
}

}  // namespace

REGISTER_COMPONENT(GameView)

Engine::Event<> GameView::cleared;

void GameView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, faceTileTemplate, teddyTileTemplate, goldTileTemplate, blockTileTemplate, specialTileTemplate,
                trunkTileTemplate, luggageTileTemplate, trunkLidTemplate, spriteOpaqueMaterial, timeEffectTemplate,
                specialTileParticles, flashlightBaseAnimator, flashlightBackgroundAnimatorTemplate);
}

void GameView::OnCreate() {
    Assert::IsNotNull(flashlightBaseAnimator, "flashlightBaseAnimator");
    Assert::IsNotNull(flashlightBackgroundAnimatorTemplate, "flashlightBackgroundAnimatorTemplate");
}

// On narrow screens, the board gets smaller.
void GameView::FitScreen() {
    screenShape = CanvasScalerInitializer::GetRelativeAspectRatio();
    const bool isNarrow = screenShape > 0 && screenShape < 1;
    scaleWithoutBanner = largestScale * (isNarrow ? screenShape : 1);
}

// Called in each frame. If the shape of the screen has changed, fits the board to it and returns true.
bool GameView::FollowScreen() {
    if (!spawnTransform || screenShape == CanvasScalerInitializer::GetRelativeAspectRatio()) return false;
    const Vector3 oldScale = scaleWithoutBanner;
    FitScreen();
    // Doesn't center the board again, because the tiles that are left would move to the middle.
    SetSpawnTransformTileOffset(centeringOffset * scaleWithoutBanner / oldScale);
    return true;
}

void GameView::OnDisable() {
    DeleteTiles();
    DeleteBackground();
}

// Players can use power-ups during a level. Called when the tiles appear. Blocks the power-ups that the player can't use now.
void GameView::BlockUnusablePowerUps(PowerUpManager& powerUps, const GameModel& newModel) {
    // The highlight is a power-up that shows which tiles are free. It has no effect if a booster already does that all the time.
    const bool areTilesHighlighted = std::ranges::any_of(newModel.GetBoosters(), [](BoostTypes booster) {
        return booster == BoostTypes::HighlightPlayableTiles || booster == BoostTypes::LuckyStreakHighlight;
    });
    if (powerUps.GetHighlight()) powerUps.GetHighlight()->SetEnabled(!areTilesHighlighted);

    // Some tutorials ("FTUE") block all power-ups. If such a tutorial is running, the manager calls `block` now, and `unblock` when
    // the tutorial ends.
    const auto block = [bar = Handle(powerUps)](bool showsLock) { bar->SetBlockForFTUE(/*active=*/true, showsLock); };
    const auto unblock = [bar = Handle(powerUps)] { bar->SetBlockForFTUE(/*active=*/false, /*withLock=*/true); };
    FTUEManager::GetInstance()->HandlePowerupBlocking(block, unblock);
}

// Called at the start of a level, and after each shuffle. Creates the tiles, and lets them fly in. `onTilesLanded` is called when
// the last tile has landed. `mustCenterBoard` is false after a shuffle, which only changes the faces of the tiles: they return to
// the same places on the screen.
void GameView::Init(GameController& controller, const std::shared_ptr<GameModel>& newModel, bool mustCenterBoard,
                    std::function<void()> onTilesLanded, bool isShuffle) {
    if (!isShuffle) {
        // The flashlight is a booster that makes blocked tiles dark when its light moves over the board. In the tutorial of the
        // first level, the player gets one for free, and these tiles are dark from the start. A shuffle changes nothing.
        areBlockedTilesDimmed = FTUEManager::GetInstance()->IsRunningFTUE<class FirstLvlFTUE>();
    }
    Assert::IsNotNull(newModel, "model != null");
    if (const auto powerUps = controller.GetPowerUpManager()) BlockUnusablePowerUps(*powerUps, *newModel);

    gameController = controller;
    ShowTileSet(controller.GetTileSet());
    useTileSetBackground = controller.IsTileSetMode();
    LoadBackground();
    pooledTileCount = 0;               // the new board can use all views of the pool again
    spawnTransform = GetTransform();   // contains all tiles
    model = newModel;
    if (mustCenterBoard) {
        FitScreen();   // makes the board smaller on narrow screens
        CenterBoard();
    }
    GenerateTiles(std::move(onTilesLanded));
    UpdateTileShadows();
}

// --- Positions

Vector2 GameView::GetTileSize2D() const { return faceTileTemplate->GetSize2D(); }

// Returns where a tile is drawn, relative to the board. In `position`, x and y count half tiles, because a tile can lie between two
// others. z is the layer: tiles can lie on other tiles.
Vector3 GameView::GetLocalPositionForTilePosition(TilePosition position, const TileSetData& setData, Vector2 tileSize) {
    const Vector2 halfTile = 0.5f * tileSize;
    const Vector2 onGround = Vector2(position.x, -position.y) * halfTile;
    constexpr float depthPerStep = 0.01f;   // tiles further to the right and further down are a bit closer to the camera
    const float depth = -depthPerStep * (position.x + position.y);
    // Each layer is a bit further to the left and up than the layer below, so that players can see how high a tile lies.
    const Vector3 layerOffset = setData.GetDepthOffset() * static_cast<float>(position.z);
    return Vector3(onGround, depth) + layerOffset;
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

Vector3 GameView::GetLocalPositionBetweenTiles(Vector2 position, Vector2 layers) const {
    const Vector2 tileSize = GetTileSize2D(), layerOffset = layers * Vector2(tileSetData->GetDepthOffset());
    return {(position.x * tileSize.x + layerOffset.x) * 0.5f, (layerOffset.y - position.y * tileSize.y) * 0.5f, 0};
}

float GameView::TileDistanceToCenter(TilePosition position) {
    constexpr Vector2 center = {8, 8};   // in half tiles
    return glm::length(Vector2(position.x, position.y) - center);
}

// Finds out how far the board extends in each direction, in half tiles.
void GameView::FindEdges() {
    minX = minY = std::numeric_limits<int>::max();
    maxX = maxY = std::numeric_limits<int>::min();
    for (const auto& tile : model->GetAvailableTiles()) {
        const TilePosition position = tile->GetBounds().position;
        minX = std::min(minX, position.x);
        maxX = std::max(maxX, position.x);
        minY = std::min(minY, position.y);
        maxY = std::max(maxY, position.y);
    }
}

// Moves the board so that its middle is in the middle of the screen.
void GameView::CenterBoard() {
    if (!model || model->GetAvailableTiles().empty()) return;
    FindEdges();

    // Tiles can lie on other tiles, and then are drawn further to the left and up. So high tiles at the left or upper edge make the
    // board look larger there, which shifts its middle.
    int highestLayerAtLeft = 0, highestLayerAtTop = 0;
    for (const auto& tile : model->GetAvailableTiles()) {
        const auto [x, y, layer] = tile->GetBounds().position;
        if (x == minX) highestLayerAtLeft = std::max(highestLayerAtLeft, layer);
        if (y == minY) highestLayerAtTop = std::max(highestLayerAtTop, layer);
    }
    const Vector2 shift = GetShiftByLayers(tileSetData->GetDepthOffset(), highestLayerAtLeft, highestLayerAtTop);

    const Vector3 middleOfCorners = GetLocalPositionForTilePosition({minX + maxX, minY + maxY, 0}) * 0.5f;
    const Vector2 halfTile = GetTileSize2D() * 0.5f;   // from the upper left corner of a tile to its middle
    const Vector3 middle = middleOfCorners + Vector3(shift.x + halfTile.x, shift.y - halfTile.y, 0);
    SetSpawnTransformTileOffset(-scaleWithoutBanner * middle);
}

void GameView::SetSpawnTransformTileOffset(Vector3 offset) {
    centeringOffset = offset;
    UpdateViewTransform();
}

void GameView::SetBannerSize(float size, double duration) {
    bannerSize = size == 0 ? 0 : size + bannerMargin;
    UpdateViewTransform(duration);
}

// Sets the size and the position of the board on the screen. There can be an ad below the board, a "banner". The board then gets
// smaller, and moves up. This takes `duration` seconds.
void GameView::UpdateViewTransform(double duration) {
    if (!spawnTransform) return;   // there is no board yet
    const bool hasBanner = bannerSize != 0;
    const float screenHeight = Engine::Screen::GetSize().y / Engine::Canvas::GetScaleFactor();
    const float shareOfBanner = bannerSize / screenHeight;
    Vector3 scale = scaleWithoutBanner * (1 - shareOfBanner);
    if (hasBanner) scale -= GameController::IsWideScreen() ? bannerShrinkOnWideScreens : bannerShrink;   // leaves some free space

    // If the ad makes the board smaller, its middle is less far from its corner, so the offset gets smaller, too.
    Vector3 position = centeringOffset * (scale.y / scaleWithoutBanner.y);
    if (hasBanner) {   // moves up by less than half of the ad's height, because the camera moves, too
        position.y += bannerSize / 2 / canvasUnitsPerWorldUnit - bannerShiftOffset;
    }
    boardScale = scale;
    boardPosition = position;
    resizing.Stop();   // an earlier change would go on to a size that is no longer right
    if (duration > 0) {
        const auto ease = Ease::InOutSin();   // the same as for the camera, which moves at the same time
        const auto scaling = Commands::ScaleTo(*spawnTransform, scale, duration, ease);
        const auto moving = Commands::MoveTo(*spawnTransform, position, duration, ease, /*isLocalSpace=*/true);
        resizing = Commands::RunOn(Commands::Parallel(scaling, moving), *this);
    } else {
        spawnTransform->SetLocalScale(scale);
        spawnTransform->SetLocalPosition(position);
    }
}

// During a level, the camera follows the tiles that are left. `cameraRect` is the area that it would show. Returns the point that
// it should look at instead of the middle of this area, so that the player never sees the end of the background.
Vector2 GameView::GetCorrectedCameraPoint(Engine::Rect cameraRect) const {
    if (!boardBg) return cameraRect.GetCenter();
    // The interface covers the top of the screen. So the camera looks further up, which moves the board down. There can also be an
    // ad at the bottom. So the camera looks down again by half of the ad's height.
    constexpr float offsetForInterface = 0.5f;                          // in world units
    const float adHeight = std::max(bannerSize - bannerMargin, 0.0f);   // bannerSize includes a margin
    const float offset = offsetForInterface - adHeight / 2 / canvasUnitsPerWorldUnit;
    const Vector2 wantedPoint = cameraRect.GetCenter() + Vector2(0, offset);

    const Engine::Rect background = boardBg->GetWorldBounds();
    const Vector2 freedom = glm::max(background.size - cameraRect.size, Vector2(0));   // how far the camera can move, or 0
    const Engine::Rect allowed = {background.GetCenter() - freedom * 0.5f, freedom};
    return Extension::RectExtensions::ClosestPoint(allowed, wantedPoint);
}

// --- Appearance

void GameView::ShowTileSet(TileSetRef setData) {
    tileSetData = std::move(setData);
    for (const auto& tile : GetTilesInPlay()) tile->SetTileSet(tileSetData);
}

// Called when the player chooses other pictures for the tiles during a level. They appear when they are loaded. If that fails, the
// tiles stay as they are.
void GameView::SetTileSetTo(int tileSetId) {
    auto* configuration = FindConfiguration();
    if (!configuration) return;
    const RuntimeTileSetAddressable tileSet(configuration->GetTileSetName(tileSetId));
    const auto show = [view = Handle(this)](TileSetRef data) {
        if (view) view->ShowTileSet(std::move(data));
    };
    tileSet.GetDataAsync(show, [] {}, contentRetries, contentTimeout);
}

void GameView::UpdateTileShadows() {
    for (const auto& tile : GetTilesInPlay()) {
        if (!tile->IsCracked()) tile->ShowUsualShadow();   // cracked tiles have no shadow
    }
}

// Also called for tiles that aren't selected yet, because the mark of a selected tile can still be waiting for other animations.
void GameView::DeselectAllTiles() {
    for (const auto& tile : GetTilesInPlay()) tile->ShowDeselect();
}

void GameView::SetActivePauseMode(bool active) {
    for (const auto& tile : GetTilesInPlay()) {
        if (auto* face = dynamic_cast<FaceTileView*>(tile.Get())) face->ShowFace(!active);
    }
}

// Returns the address from which the picture behind the board can be loaded. Usually, it shows the city of the level. But there are
// also levels in which players win a tile set: new pictures for their tiles. These levels have the background of the tile set.
std::string GameView::FindBackground(bool isOfTileSet) {
    auto* configuration = FindConfiguration();
    if (!configuration) return "";
    if (isOfTileSet) {
        // During a level, that level counts as the next one.
        const TileSetAddressable tileSet(configuration->GetTileSetNameOfNextLevel());
        return tileSet.GetTileSetBackgroundTemplateAddress();
    }
    const CityAddressable city(configuration->GetSelectedCityName());
    const std::string newBackground = city.GetCityNewBackgroundTemplateAddress();   // only some cities have a new one
    const bool hasNewBackground = DataFramework::Get<AddressableManager>()->HasKey(newBackground);
    return hasNewBackground ? newBackground : city.GetCityBackgroundTemplateAddress();
}

// Loads the background of the board. The level doesn't start before isBoardBgDownloadFinished is true.
void GameView::LoadBackground() {
    isBoardBgDownloadFinished = false;
    const auto show = [view = Handle(this)](Engine::SceneObject& background) {
        if (!view) return;
        view->isBoardBgDownloadFinished = true;
        view->ShowBackground(background);
    };
    const auto continueWithout = [view = Handle(this)] {
        if (!view) return;
        view->DeleteBackground();
        view->isBoardBgDownloadFinished = true;
    };
    const std::string address = FindBackground(useTileSetBackground);
    if (address.empty()) return continueWithout();
    DataFramework::Get<AddressableManager>()->LoadAddressableAsset<Engine::SceneObject>(address, show, continueWithout,
                                                                                        contentRetries, contentTimeout);
}

// Called when the picture behind the tiles is loaded. Replaces that of the previous level.
void GameView::ShowBackground(Engine::SceneObject& background) {
    const Handle picture = background.GetComponentInChildren<Engine::SpriteRenderer>(/*withInactive=*/true);
    if (boardBg && boardBg == picture) return;   // the background hasn't changed
    DeleteBackground();
    boardBg = picture;
    background.SetName("LevelBackground");
    background.GetTransform().SetParent(GetTransform().GetParent(), /*keepWorldPlace=*/false);
    const Vector2 position(background.GetTransform().GetLocalPosition());
    constexpr float behindTiles = 1;
    background.GetTransform().SetLocalPosition({position, behindTiles});
    for (const auto& part : background.GetComponentsInChildren<Engine::SpriteRenderer>(/*withInactive=*/true)) {
        part->SetMaterial(spriteOpaqueMaterial);
    }
    // The flashlight is a booster that shows which tiles are free. Its light also moves over the background.
    if (!flashlightBackgroundAnimatorTemplate) return;
    flashlightBackgroundAnimator =
        Engine::SceneObject::Instantiate(flashlightBackgroundAnimatorTemplate, &background.GetTransform());
}

void GameView::DeleteBackground() {
    if (boardBg) boardBg->GetObject().Destroy();
    boardBg = nullptr;
    flashlightBackgroundAnimator = nullptr;
}

}  // namespace Corvex::Zuzivaz
