#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Chooses whether more than one finger counts while its object is shown.
class SetMultiTouch : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    bool enable = false;
};

}  // namespace Corvex
