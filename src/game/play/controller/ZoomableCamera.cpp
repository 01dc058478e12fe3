#include "game/play/controller/ZoomableCamera.h"

#include <algorithm>
#include <ranges>

#include "game/board/model/GameModel.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/CameraExtensions.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector2;
using Engine::Vector3;

namespace {

constexpr double startDelay = 0.65;
constexpr double minZoomOutDuration = 0.01;
constexpr float bigBoardHeight = 15;   // in half tiles

}  // namespace

// The area that the remaining tiles cover, in half tiles. The camera uses it to show them as large as possible.
struct ZoomableCamera::Extent {
    Vector2 min = Vector2(std::numeric_limits<float>::max());
    Vector2 max = Vector2(std::numeric_limits<float>::lowest());
    Vector2 lowestLayer = min, highestLayer = max;   // x is for the tiles at the left edge, y for those at the upper edge

    explicit Extent(const TileList& tiles) {
        FindEdges(tiles);
        FindLayersAtEdges(tiles);
    }

    // Finds the smallest rectangle around all tiles. Its upper edge is `min.y`.
    void FindEdges(const TileList& tiles) {
        for (const TileRef& tile : tiles) {
            const TileBounds& bounds = tile->GetBounds();
            min = glm::min(min, Vector2(bounds.position.x, bounds.position.y));
            max = glm::max(max, Vector2(bounds.GetRightX(), bounds.GetBottomY()));
        }
    }

    // Tiles lie on each other in layers. Each layer is drawn a bit further to the left and up than the layer below. So high tiles
    // at the left or upper edge of the board need more space on the screen.
    void FindLayersAtEdges(const TileList& tiles) {
        for (const TileRef& tile : tiles) {
            const TileBounds& bounds = tile->GetBounds();
            const bool isAtLeftEdge = static_cast<float>(bounds.position.x) == min.x;
            const bool isAtUpperEdge = static_cast<float>(bounds.position.y) == min.y;
            if (isAtLeftEdge) {
                lowestLayer.x = std::min<float>(lowestLayer.x, bounds.position.z);
                highestLayer.x = std::max<float>(highestLayer.x, bounds.GetTopZ());
            }
            if (isAtUpperEdge) {
                lowestLayer.y = std::min<float>(lowestLayer.y, bounds.position.z);
                highestLayer.y = std::max<float>(highestLayer.y, bounds.GetTopZ());
            }
        }
    }

    Vector3 GetSize() const {
        const float depth = std::min(highestLayer.x, highestLayer.y) - std::min(lowestLayer.x, lowestLayer.y);
        return {max - min, depth};
    }
};

void ZoomableCamera::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, camera, maxZoomModifier, orthographicSizeBuffer, zoomDuration, safeAreaY, levelWonZoomOutDuration,
                levelLostZoomOutDuration, cameraOffsetForBigLevels);
}

// Stores where the camera is in the scene file. Restore() and ZoomOut() return there.
void ZoomableCamera::Init() {
    if (!camera) camera = Engine::Camera::GetMain();
    ASSERT_PRESENT(camera);
    const Engine::Transform& transform = camera->GetTransform();
    defaults = {transform.GetLocalPosition(), transform.GetLocalEuler(), transform.GetLocalScale(),
                camera->orthographicSize};
}

// Returns to the camera's usual position and size, without an animation.
void ZoomableCamera::Restore() {
    Stop();
    ForgetBoard();   // so that ZoomToBoard() moves the camera again, even if the next board is as large as the last one
    Engine::Transform& transform = camera->GetTransform();
    transform.SetLocalPosition(defaults.localPosition);
    transform.SetLocalEuler(defaults.localEulerAngles);
    transform.SetLocalScale(defaults.localScale);
    camera->orthographicSize = defaults.orthographicSize;
}

void ZoomableCamera::ForgetBoard() {
    targetBoardSize = {0, 0, 0};
    targetSize = 0;
}

// Moves the camera as close as possible to the remaining tiles. The camera only moves if it can get closer or has to move away, so
// that the board doesn't shift after each match.
void ZoomableCamera::ZoomToBoard(const GameModel& model, const GameView& view, bool onStart, std::optional<double> duration) {
    if (model.GetAvailableTiles().empty()) return;
    const Extent extent(model.GetAvailableTiles());
    if (extent.GetSize() == targetBoardSize) return;
    targetBoardSize = extent.GetSize();

    const float size = GetTargetSize(extent, view);
    if (Engine::IsNearly(size, targetSize)) return;
    targetSize = size;

    zoomQueue = {};
    if (onStart) zoomQueue.Enqueue(Commands::WaitForSeconds(startDelay));
    const Vector3 place(GetTargetPoint(extent, view), defaults.localPosition.z);
    zoomQueue.Enqueue(MoveTo(size, place, duration.value_or(zoomDuration)));
}

// The camera shows the remaining tiles as large as possible. `extent` is the area that they cover. Returns the orthographic size of
// the camera: half the height of the area that it shows.
float ZoomableCamera::GetTargetSize(const Extent& extent, const GameView& view) const {
    const Vector2 scale(view.GetBoardScale());
    const Vector2 boardSizeInTiles = (extent.max - extent.min) * 0.5f;   // `extent` counts half tiles
    const Vector2 boardSize = view.GetTileSize2D() * scale * boardSizeInTiles;
    // Tiles lie on each other in layers. Each layer is drawn a bit further to the left and up than the layer below.
    const Vector2 spaceForLayers =
        glm::abs(Vector2(view.GetTileSet()->GetDepthOffset()) * scale * (extent.highestLayer - extent.lowestLayer));
    const float sizeForHeight = spaceForLayers.y + boardSize.y / 2 + orthographicSizeBuffer + safeAreaY;
    // The aspect of the camera converts the width of the board to a height. The space for layers is small, so it isn't converted.
    const float sizeForWidth = spaceForLayers.x + boardSize.x / 2 / camera->GetAspect() + orthographicSizeBuffer;

    // When only a few tiles are left, the camera doesn't come too close. If an ad has made the board smaller, it may come closer by
    // the same factor.
    const float shrinkFactor = scale.y / view.GetSpawnTransformDefaultScale().y;
    const float minSize = shrinkFactor * defaults.orthographicSize * maxZoomModifier;
    const float maxSize = defaults.orthographicSize;
    return std::max(minSize, std::min(std::max(sizeForWidth, sizeForHeight), maxSize));
}

// Returns where the camera has to be, so that the remaining tiles are in the middle of the screen. `extent` is the area that they
// cover.
Vector2 ZoomableCamera::GetTargetPoint(const Extent& extent, const GameView& view) const {
    const Vector2 middle = (extent.min + extent.max) * 0.5f;
    const Vector3 middleOnBoard = view.GetLocalPositionBetweenTiles(middle, extent.highestLayer);
    Vector3 cameraPoint = middleOnBoard * view.GetBoardScale() + view.GetBoardPosition();
    const bool isBigBoard = extent.GetSize().y > bigBoardHeight;
    if (isBigBoard) cameraPoint += cameraOffsetForBigLevels;   // players see big boards a little below the middle
    // Corrects the point if there is an ad below the board, or if the player would see the end of the background.
    return view.GetCorrectedCameraPoint(GetCameraRectFromPosition(Vector2(cameraPoint)));
}

Engine::Rect ZoomableCamera::GetCameraRectFromPosition(Vector2 position) const {
    const float height = 2 * camera->orthographicSize;
    const Vector2 size(height * camera->GetAspect(), height);
    return {position - size * 0.5f, size};
}

// Runs as a routine of PopupManager, so that it goes on if the level ends meanwhile.
void ZoomableCamera::ZoomOut(double duration) {
    Stop();
    Commands::RunOn(MoveTo(defaults.orthographicSize, defaults.localPosition, std::max(duration, minZoomOutDuration)),
                    Popup::PopupManager::GetInstance());
}

CommandDelegate ZoomableCamera::MoveTo(float size, Vector3 localPosition, double duration) const {
    const auto orthographicSize = CommandLibrary::CameraExtensions::ToOrthographicSize(camera);
    return Commands::Parallel(Commands::ChangeTo(orthographicSize, size, duration, Ease::InOutSin()),
                              Commands::MoveTo(camera, localPosition, duration, Ease::InOutSin(), /*isLocalSpace=*/true));
}

}  // namespace Corvex::Zuzivaz
