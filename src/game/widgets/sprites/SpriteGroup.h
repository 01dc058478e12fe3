#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"

namespace Corvex {

// Limits the opacity of all pictures and texts below its object. For example, a picture with an opacity of 0.5 only becomes
// fainter when the group's opacity is below 0.5.
class SpriteGroup : public Engine::Component {
public:
    float GetAlpha() const { return alpha; }
    void SetAlpha(float newAlpha);

    void FindMembersAndFadeIn();   // the members are all pictures and texts below this object
    void Disable();                // fades out; the caller then has to hide or destroy the object

    void Describe(Engine::Fields& fields) override;

private:
    struct Member {
        Engine::Handle<Engine::Graphic> graphic;
        float baseAlpha;
    };
    void UpdateRenderers();
    void Fade(float startAlpha, float endAlpha);

    float alpha = 1;
    std::vector<Member> members;
};

}  // namespace Corvex
