#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Creates a copy of a button. If blockButton is set, the copy can't be pressed.
class UiTemplateAnchor : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::SceneObject> buttonTemplate;
    bool blockButton = false;
};

}  // namespace Corvex::Zuzivaz
