#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"

namespace Corvex {

// One opacity for all pictures and texts below an object. It limits theirs: what is half transparent stays so until the
// group is fainter than that.
class SpriteGroup : public Engine::Component {
public:
    float GetAlpha() const { return alpha; }
    void SetAlpha(float newAlpha);

    void UpdateList();   // collects them and fades them in
    void Disable();      // fades them out; whoever calls it hides or destroys the object afterwards

    void Describe(Engine::Fields& fields) override;

private:
    struct Member {
        Engine::Handle<Engine::Graphic> graphic;
        float baseAlpha;
    };
    void UpdateRenderers();
    void FadeFrom(float start, float end);

    float alpha = 1;
    std::vector<Member> members;
};

}  // namespace Corvex
