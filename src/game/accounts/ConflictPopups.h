#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Provides the dialogs that CloudSync needs, for example to ask which progress the player wants to keep.
class ConflictPopups : public Engine::Component {
protected:
    void OnCreate() override;

private:
    class Dialogs;
};

}  // namespace Corvex
