#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Opens the console of development builds. The others have neither.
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
