#pragma once

#include "engine/graphics/Image.h"
#include "game/lessons/overlay/FTUEPopup.h"

namespace Corvex {

// An arrow that points at an object from one of eight sides, and follows the object. If the arrow would leave the screen, it
// points from the opposite side.
class FTUEArrow : public Engine::Component {
public:
    void Show(Engine::Handle<Engine::SceneObject> newTarget, FTUEAnchorPosition from);
    void Hide();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override { Follow(); }

private:
    void Follow();
    CommandLibrary::CommandEnumerator Nod();

    Engine::Handle<Engine::Image> picture;
    Engine::Handle<Engine::SceneObject> target;
    Engine::Vector2 side = {-1, 0};
    bool isLeaving = false;
};

}  // namespace Corvex
