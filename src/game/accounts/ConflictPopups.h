#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Gives the sync of the player's state its dialogs.
class ConflictPopups : public Engine::Component {
protected:
    void OnCreate() override;

private:
    class Dialogs;
};

}  // namespace Corvex
