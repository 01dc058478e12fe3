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

// The area that the tiles cover, and the layers of the tiles at its left and upper edges. These layers matter because each
// layer is drawn with a small offset.
struct ZoomableCamera::Extent {
    Vector2 min = Vector2(std::numeric_limits<float>::max());
    Vector2 max = Vector2(std::numeric_limits<float>::lowest());
    Vector2 lowestZ = min, highestZ = max;   // layers of tiles: x at the left edge, y at the upper edge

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
                if (corner[axis] != min[axis]) continue;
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
    currentTargetBoardSize = {0, 0, 0};
    currentTargetOrthograpicSize = 0;
}

void ZoomableCamera::ZoomToBoard(const GameModel& model, const GameView& view, bool onStart) {
    if (model.GetAvailableTiles().empty()) return;
    const Extent extent(model.GetAvailableTiles());
    if (extent.GetSize() == currentTargetBoardSize) return;
    currentTargetBoardSize = extent.GetSize();

    const float size = GetTargetSize(extent, view);
    if (Engine::IsNearly(size, currentTargetOrthograpicSize)) return;
    currentTargetOrthograpicSize = size;

    zoomQueue = {};
    if (onStart) zoomQueue.Enqueue(Commands::WaitForSeconds(startDelay));
    zoomQueue.Enqueue(MoveTo(size, {GetTargetPoint(extent, view), defaults.localPosition.z}, zoomDuration));
}

float ZoomableCamera::GetTargetSize(const Extent& extent, const GameView& view) const {
    const Vector2 scale(view.GetTransform().GetLocalScale());
    const Vector2 depth =
        glm::abs(Vector2(view.GetSetData()->GetDepthOffset()) * scale * (extent.highestZ - extent.lowestZ));
    const Vector2 half = view.GetTileSize2D() * scale * (extent.max - extent.min) * 0.25f;
    const float forWidth = depth.x + half.x / camera->GetAspect() + orthographicSizeBuffer;
    const float forHeight = depth.y + half.y + orthographicSizeBuffer + safeAreaY;

    const float closest =
        scale.y / view.GetSpawnTransformDefaultScale().y * defaults.orthographicSize * maxZoomModifier;
    return std::max(closest, std::min(std::max(forWidth, forHeight), defaults.orthographicSize));
}

Vector2 ZoomableCamera::GetTargetPoint(const Extent& extent, const GameView& view) const {
    const Vector3 center = view.GetLocalPositionForVector3({(extent.min + extent.max) * 0.5f, 0}, {extent.highestZ, 0});
    Vector3 point = center * view.GetTransform().GetLocalScale() + view.GetTransform().GetLocalPosition();
    if (extent.GetSize().y > bigBoardHeight) point += cameraOffsetForBigLevels;
    return view.GetCorrectedCameraPoint(GetCameraRectFromPosition(Vector2(point)));
}

Engine::Rect ZoomableCamera::GetCameraRectFromPosition(Vector2 position) const {
    const float height = 2 * camera->orthographicSize;
    const Vector2 size(height * camera->GetAspect(), height);
    return {position - size * 0.5f, size};
}

void ZoomableCamera::ZoomOut(double duration) {
    Stop();
    Commands::RunOn(MoveTo(defaults.orthographicSize, defaults.localPosition, std::max(duration, minZoomOutDuration)),
                    Popup::PopupManager::GetInstance());
}

CommandDelegate ZoomableCamera::MoveTo(float size, Vector3 localPosition, double duration) const {
    const auto orthographicSize = CommandLibrary::CameraExtensions::ToOrthographicSize(camera);
    return Commands::Parallel(Commands::ChangeTo(orthographicSize, size, duration, Ease::InOutSin()),
                              Commands::MoveTo(camera, localPosition, duration, Ease::InOutSin(), true));
}

}  // namespace Corvex::Zuzivaz
