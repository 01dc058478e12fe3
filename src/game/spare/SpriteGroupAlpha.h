#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"

namespace Corvex {

// Multiplies the opacity of all pictures and texts below an object, whenever an animation changes its own.
class SpriteGroupAlpha : public Engine::Component {
public:
    float alpha = 1;

    void UpdateAlpha();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    struct Member {
        Engine::Handle<Engine::Graphic> graphic;
        float baseAlpha;
    };
    std::vector<Member> members;
    float lastAlpha = -1;   // never applied
};

}  // namespace Corvex
