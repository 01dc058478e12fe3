#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

class GameController;

// Root of the scene in which levels are played. This scene is loaded in addition to the menu's scene, so that returning to
// the menu takes no time. Other classes find the GameController of the current level here.
class ZuzivazSceneManager : public Engine::Component {
public:
    static CommandLibrary::CommandEnumerator Load();
    static CommandLibrary::CommandEnumerator Unload();

    static bool IsNull();                        // true if no level is loaded, or if the level is being unloaded
    static ZuzivazSceneManager& GetInstance();   // throws if no level is loaded
    GameController& GetGameController() const { return *gameController; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static Engine::Handle<ZuzivazSceneManager> instance;

    Engine::Handle<GameController> gameController;
};

}  // namespace Corvex::Zuzivaz
