#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// The background of a stage on the page of the city pass.
class BPBackground : public Engine::Component {
public:
    struct Look {
        bool isHighlighted = false;   // marks the player's current stage
        bool hasTopSeparator = false, hasBottomSeparator = false;
    };
    void Show(const Look& look);
    void AddHeight(float height);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> highlightGO, topSeparatorGO, bottomSeparatorGO;
};

}  // namespace Corvex
