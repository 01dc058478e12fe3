#pragma once

#include "game/widgets/buttons/Button.h"

namespace Corvex::Zuzivaz {

// A row in a list of events.
class BaseEventItem : public Engine::Component {
public:
    virtual int GetCurrentProgress() const = 0;
    virtual void UpdateProgress() = 0;
    virtual void OnPressed() = 0;

protected:
    Engine::Handle<UI::Button> button;
    int displayedProgress = 0;
};

}  // namespace Corvex::Zuzivaz
