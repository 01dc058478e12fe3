#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

// The map of a city's levels. Its picture is still to come: until then it plays one level after another, as far as the
// player has unlocked them.
class LevelMapBehaviour : public Engine::Component, public Zuzivaz::ILevelStartLocation {
public:
    bool PlayCurrentLevel();
    void ShowPlayPU(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context,
                    bool force) override;
    void LeaveLevel(LeaveLevelType leaveType, const ProgressStruct& progress) override;

    void SetUiBlock(bool active, Popup::UiBlocker blocker, const std::string& blockKey) {
        Zuzivaz::DragDetector::SetActiveBlock(active, blocker);
    }
    void ReloadCity() {}

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override { PlayCurrentLevel(); }

private:
    void OpenReachedGate();
    CommandLibrary::CommandEnumerator EnterLevel(std::shared_ptr<Zuzivaz::LevelData> level,
                                                 std::shared_ptr<Zuzivaz::LevelContext> context);
    void ShowMissingHearts();

    Engine::Handle<Engine::SceneObject> menuSceneRoot;   // hidden while a level is played
};

}  // namespace Corvex
