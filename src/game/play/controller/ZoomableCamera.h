#pragma once

#include <optional>

#include "engine/graphics/Camera.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::Zuzivaz {

class GameModel;
class GameView;

// The camera of the board. It comes closer as the board gets smaller, but never farther away than where the scene has
// it.
class ZoomableCamera {
public:
    void Init();      // where the scene has it
    void Restore();   // there, at once

    // Frames the tiles that are left, unless it already does. At the start of a level it waits for them to come.
    void ZoomToBoard(const GameModel& model, const GameView& view, bool onStart);
    void ZoomOut(double duration);   // goes on whatever becomes of the level
    bool HasBoard() const { return currentTargetOrthograpicSize > 0; }
    void ForgetBoard();              // so that the next zoom moves in any case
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
    float maxZoomModifier = 0.85f;         // the closest, as a share of the scene's size
    float orthographicSizeBuffer = 0.6f;   // around the tiles
    float zoomDuration = 1;
    float safeAreaY = 1.55f;   // for the interface above and below
    float levelWonZoomOutDuration = 0.5f, levelLostZoomOutDuration = 0.2f;
    Engine::Vector3 cameraOffsetForBigLevels = {0, 0.15f, 0};

    Properties defaults;
    Engine::Vector3 currentTargetBoardSize = {0, 0, 0};   // half tiles and layers
    float currentTargetOrthograpicSize = 0;
    CommandLibrary::CommandQueue zoomQueue;
};

}  // namespace Corvex::Zuzivaz
