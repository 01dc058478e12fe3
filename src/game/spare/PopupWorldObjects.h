#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Shows one object at a time in its place.
class PopupWorldObjects : public Engine::Component {
public:
    void InitBackground(Engine::Handle<Engine::SceneObject> original);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Transform> anchor;
    Engine::Handle<Engine::SceneObject> shown;
};

}  // namespace Corvex::Zuzivaz
