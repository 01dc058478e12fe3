#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"

namespace Corvex {

// Multiplies the alpha of all graphics below an object by `alpha`, which an animation can change.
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
    float lastAlpha = -1;   // -1 if `alpha` wasn't applied yet
};

}  // namespace Corvex
