#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

namespace Zuzivaz {
class GameModel;
}

// Boosters on the board for who goes on after a loss are still to come.
class OOMWithExtraBoosterManager : public Engine::Component {
public:
    void PrepareOOMConfig(int continuesUsed) {}
    bool IsOOMWithExtraBoosterEnabled() const { return false; }
    void AddBoosters(Zuzivaz::GameModel& model) {}
};

}  // namespace Corvex
