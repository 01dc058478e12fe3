#pragma once

#include "engine/graphics/Image.h"
#include "game/lessons/overlay/FTUEPopup.h"

namespace Corvex {

// Points at a thing from one of eight sides, and follows it. Near the screen's edge it changes to the side that has room.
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
