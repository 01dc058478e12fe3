#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// The way has stops of several looks: each look holds for its share of the stages.
class BattlePassStageIconSelector : public Engine::Component {
public:
    void SetIcon(int level, bool active);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using Icons = std::vector<Engine::Handle<Engine::SceneObject>>;

    Icons activeIcons, inactiveIcons;   // as many of each
};

}  // namespace Corvex
