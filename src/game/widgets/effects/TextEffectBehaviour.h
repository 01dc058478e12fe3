#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"

namespace Corvex {

// A text in the world with an animation of its own, which stands still while the game does.
class TextEffectBehaviour : public Engine::Component {
public:
    // A copy of this one, which is a template; without a text it keeps that of the template.
    void Instantiate(Engine::Vector3 position, Engine::Transform& parent, const std::string& text,
                     int sortingOrder) const;

    void Init(const std::string& text) { textMesh->SetText(text); }
    void SetSortingOrder(int order) { textMesh->SetSortingOrder(order); }
    void Destroy() { GetObject().Destroy(); }   // its animation calls this at the end

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> textMesh;
    Engine::Handle<Engine::Animator> animator;
};

}  // namespace Corvex
