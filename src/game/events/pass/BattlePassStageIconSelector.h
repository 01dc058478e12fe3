#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// Selects the icon of a stage. The stages are divided evenly between the icons. With two icons, for example, the first
// half of the stages shows the first icon.
class BattlePassStageIconSelector : public Engine::Component {
public:
    void SetIcon(int level, bool active);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using Icons = std::vector<Engine::Handle<Engine::SceneObject>>;

    Icons activeIcons, inactiveIcons;   // both have the same size
};

}  // namespace Corvex
