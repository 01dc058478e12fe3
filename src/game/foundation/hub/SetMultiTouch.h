#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Lets a scene choose whether more than one finger counts.
class SetMultiTouch : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    bool enable = false;
};

}  // namespace Corvex
