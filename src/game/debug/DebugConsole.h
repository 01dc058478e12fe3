#pragma once

#include <memory>

#include "engine/scene/Component.h"

namespace Engine {
class Text;
}

namespace Corvex {

// Shows the latest lines of the log on the screen.
class DebugConsole : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    struct Lines;   // can be written from any thread

    std::shared_ptr<Lines> lines;
    int listener = 0;
    int shownCount = 0;
    Engine::Handle<Engine::Text> text;
};

}  // namespace Corvex
