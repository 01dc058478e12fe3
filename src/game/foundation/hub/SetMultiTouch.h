#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Enables or disables multi-touch when its object becomes active.
class SetMultiTouch : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    bool enable = false;
};

}  // namespace Corvex
