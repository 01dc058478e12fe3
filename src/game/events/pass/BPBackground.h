#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// The background of a stage on the page of the city pass.
class BPBackground : public Engine::Component {
public:
    void Show(bool highlight, bool topSeparator, bool bottomSeparator, float extraHeight);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> highlightGO, topSeparatorGO, bottomSeparatorGO;
};

}  // namespace Corvex
