#pragma once

#include <optional>

#include "engine/graphics/Camera.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::Zuzivaz {

class GameModel;
class GameView;

// The camera of the board. It zooms in when the board gets smaller. It never zooms out further than its default, which is
// set in the scene.
class ZoomableCamera {
public:
    void Init();      // stores the camera's current position and size as the default
    void Restore();   // returns to the default at once

    // Moves the camera so that all remaining tiles are visible and as large as possible. At the start of a level, it first
    // waits until the tiles have flown in. The movement takes `duration` seconds, or one second by default.
    void ZoomToBoard(const GameModel& model, const GameView& view, bool onStart, std::optional<double> duration = {});
    void ZoomOut(double duration);   // returns to the default within `duration` seconds, even if the level ends meanwhile
    bool HasBoard() const { return targetSize > 0; }
    void ForgetBoard();   // makes sure that the next ZoomToBoard() moves the camera
    void Update(double deltaTime) const { zoomQueue.Update(deltaTime); }
    void Stop() { zoomQueue = {}; }

    const Engine::Handle<Engine::Camera>& GetCamera() const { return camera; }
    float GetLevelWonZoomOutDuration() const { return levelWonZoomOutDuration; }
    float GetLevelLostZoomOutDuration() const { return levelLostZoomOutDuration; }

    void Describe(Engine::Fields& fields);

private:
    struct Properties {
        Engine::Vector3 localPosition = {0, 0, 0}, localEulerAngles = {0, 0, 0}, localScale = {1, 1, 1};
        float orthographicSize = Engine::Camera::referenceSize;
    };
    struct Extent;

    float GetTargetSize(const Extent& extent, const GameView& view) const;
    Engine::Vector2 GetTargetPoint(const Extent& extent, const GameView& view) const;
    Engine::Rect GetCameraRectFromPosition(Engine::Vector2 position) const;
    CommandLibrary::CommandDelegate MoveTo(float size, Engine::Vector3 localPosition, double duration) const;

    Engine::Handle<Engine::Camera> camera;
    float maxZoomModifier = 0.85f;         // size of the visible area at the closest zoom, relative to the default
    float orthographicSizeBuffer = 0.6f;   // margin around the tiles
    float zoomDuration = 1;
    float safeAreaY = 1.55f;   // space for the interface above and below the board
    float levelWonZoomOutDuration = 0.5f, levelLostZoomOutDuration = 0.2f;
    Engine::Vector3 cameraOffsetForBigLevels = {0, 0.15f, 0};

    Properties defaults;
    Engine::Vector3 targetBoardSize = {0, 0, 0};   // in half tiles and layers
    float targetSize = 0;
    CommandLibrary::CommandQueue zoomQueue;
};

}  // namespace Corvex::Zuzivaz
