#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"

namespace Corvex {

// An animated text in the world. The animation stops while the game is paused.
class TextEffectBehaviour : public Engine::Component {
public:
    // Creates a copy of this object, which serves as a template. If `text` is empty, the copy keeps the template's text.
    void Instantiate(Engine::Vector3 position, Engine::Transform& parent, const std::string& text,
                     int sortingOrder) const;

    void Init(const std::string& text) { textMesh->SetText(text); }
    void SetSortingOrder(int order) { textMesh->SetSortingOrder(order); }
    void Destroy() { GetObject().Destroy(); }   // called at the end of the animation

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> textMesh;
    Engine::Handle<Engine::Animator> animator;
};

}  // namespace Corvex
