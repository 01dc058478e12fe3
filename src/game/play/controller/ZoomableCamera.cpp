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

// The area that the tiles cover, in half tiles, and the layers of the tiles at its left and upper edges. Each layer is drawn a bit
// further to the left and up than the layer below, so high tiles at these edges need more space.
struct ZoomableCamera::Extent {
    Vector2 min = Vector2(std::numeric_limits<float>::max());
    Vector2 max = Vector2(std::numeric_limits<float>::lowest());
    Vector2 lowestZ = min, highestZ = max;   // layers of tiles: x at the left edge, y at the upper edge

    // Finds the edges of the board first, and then the layers of the tiles at its left and upper edge. High tiles there stick out
    // of the area, because each layer is drawn a bit further to the left and up.
    explicit Extent(const TileList& tiles) {
        for (const TileRef& tile : tiles) {
            const TileBounds& bounds = tile->GetBounds();
            min = glm::min(min, Vector2(bounds.position.x, bounds.position.y));
            max = glm::max(max, Vector2(bounds.GetRightX(), bounds.GetBottomY()));
        }
        for (const TileRef& tile : tiles) {
            const TileBounds& bounds = tile->GetBounds();
            const Vector2 corner(bounds.position.x, bounds.position.y);
            for (const int axis : {0, 1}) {
                const bool isAtEdge = corner[axis] == min[axis];
                if (!isAtEdge) continue;
                lowestZ[axis] = std::min<float>(lowestZ[axis], bounds.position.z);
                highestZ[axis] = std::max<float>(highestZ[axis], bounds.GetTopZ());
            }
        }
    }

    Vector3 GetSize() const {
        const float depth = std::min(highestZ.x, highestZ.y) - std::min(lowestZ.x, lowestZ.y);
        return {max - min, depth};
    }
};

void ZoomableCamera::Describe(Engine::Fields& fields) {
    AUTHORED(fields, camera, maxZoomModifier, orthographicSizeBuffer, zoomDuration, safeAreaY, levelWonZoomOutDuration,
             levelLostZoomOutDuration, cameraOffsetForBigLevels);
}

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
    ForgetBoard();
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
void ZoomableCamera::ZoomToBoard(const GameModel& model, const GameView& view, bool onStart) {
    if (model.GetAvailableTiles().empty()) return;
    const Extent extent(model.GetAvailableTiles());
    if (extent.GetSize() == targetBoardSize) return;
    targetBoardSize = extent.GetSize();

    const float size = GetTargetSize(extent, view);
    if (Engine::IsNearly(size, targetSize)) return;
    targetSize = size;

    zoomQueue = {};
    if (onStart) zoomQueue.Enqueue(Commands::WaitForSeconds(startDelay));
    zoomQueue.Enqueue(MoveTo(size, {GetTargetPoint(extent, view), defaults.localPosition.z}, zoomDuration));
}

// Returns the orthographic size (half the height of the visible area) at which all tiles are visible and as large as possible. The
// camera doesn't come closer than minSize, and never moves further away than usual. The extent of the board is in half tiles.
float ZoomableCamera::GetTargetSize(const Extent& extent, const GameView& view) const {
    constexpr float halfTile = 0.5f;
    const Vector2 scale(view.GetTransform().GetLocalScale());
    const Vector2 spaceForLayers =
        glm::abs(Vector2(view.GetSetData()->GetDepthOffset()) * scale * (extent.highestZ - extent.lowestZ));
    const Vector2 boardSize = view.GetTileSize2D() * scale * (extent.max - extent.min) * halfTile;
    // The space for layers is small. Unlike the size of the board, it needn't be halved, and converted from a width to a height.
    const float sizeForWidth = spaceForLayers.x + boardSize.x / 2 / camera->GetAspect() + orthographicSizeBuffer;
    const float sizeForHeight = spaceForLayers.y + boardSize.y / 2 + orthographicSizeBuffer + safeAreaY;

    const float minSize =
        scale.y / view.GetSpawnTransformDefaultScale().y * defaults.orthographicSize * maxZoomModifier;
    return std::max(minSize, std::min(std::max(sizeForWidth, sizeForHeight), defaults.orthographicSize));
}

// Returns where the camera has to be, so that the remaining tiles are in the middle of the screen. GetCorrectedCameraPoint() makes
// room for an ad, and keeps the player from seeing the end of the background.
Vector2 ZoomableCamera::GetTargetPoint(const Extent& extent, const GameView& view) const {
    const Vector3 center = view.GetLocalPositionBetweenTiles((extent.min + extent.max) * 0.5f, extent.highestZ);
    Vector3 point = center * view.GetTransform().GetLocalScale() + view.GetTransform().GetLocalPosition();
    if (extent.GetSize().y > bigBoardHeight) point += cameraOffsetForBigLevels;
    return view.GetCorrectedCameraPoint(GetCameraRectFromPosition(Vector2(point)));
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
