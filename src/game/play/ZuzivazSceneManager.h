#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

class GameController;

// The root of the scene in which levels are played. It lies on top of the menu's, which stays as it is, so that coming
// back takes no time. Whoever wants to know about the level that is being played asks here.
class ZuzivazSceneManager : public Engine::Component {
public:
    static CommandLibrary::CommandEnumerator WaitForLoaded();
    static CommandLibrary::CommandEnumerator WaitForUnloaded();

    static bool IsNull();                        // no level is loaded, or it is about to go
    static ZuzivazSceneManager& GetInstance();   // throws then
    GameController& GetGameController() const { return *gameController; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static Engine::Handle<ZuzivazSceneManager> instance;

    Engine::Handle<GameController> gameController;
};

}  // namespace Corvex::Zuzivaz
