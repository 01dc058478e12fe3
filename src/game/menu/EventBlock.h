#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// A part of the events page, for one event. The page only shows blocks for which IsReached() is true.
class EventBlock : public Engine::Component {
public:
    virtual bool IsReached() const = 0;
    virtual int GetFirstLevel() const = 0;         // the number of the level that unlocks the event
    virtual void Refresh() = 0;                    // updates everything that the block shows
    virtual void OnPageOpened() {}
    virtual int GetClaimableCount() const = 0;     // the number of gifts that the player can take
};

}  // namespace Corvex
