#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Shows and hides the debug console. Removes itself and the console if this isn't a development build.
class DebugConsoleButton : public Engine::Component {
public:
    void OnDebugConsoleButtonTriggered();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::SceneObject> debugConsole, ownRoot;
};

}  // namespace Corvex::Zuzivaz
