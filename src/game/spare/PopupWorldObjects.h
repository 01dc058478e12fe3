#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Shows a copy of an object. Each call of InitBackground() replaces the previous copy.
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
