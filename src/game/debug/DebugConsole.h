#pragma once

#include <memory>

#include "engine/scene/Component.h"

namespace Engine {
class Text;
}

namespace Corvex {

// The latest lines of the log, on the screen.
class DebugConsole : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    struct Lines;   // that any thread may write

    std::shared_ptr<Lines> lines;
    int listener = 0;
    int shown = 0;
    Engine::Handle<Engine::Text> text;
};

}  // namespace Corvex
