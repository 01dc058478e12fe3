#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Puts a copy of a button here, which may be there only to be seen.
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
