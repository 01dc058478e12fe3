#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// A part of the events page. It is there from the level on that its event needs.
class EventBlock : public Engine::Component {
public:
    virtual bool IsReached() const = 0;
    virtual int GetFirstLevel() const = 0;         // the number of that level
    virtual void Refresh() = 0;                    // shows how things stand now
    virtual void OnPageOpened() {}
    virtual int GetClaimableCount() const = 0;     // gifts that wait in it
};

}  // namespace Corvex
