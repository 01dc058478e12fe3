#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Transform.h"

namespace Corvex::Zuzivaz {

// A block on the events page.
class SpriteLayoutElement : public Engine::Component {
public:
    Engine::Vector2 size = {0, 0};

    virtual void Refresh() = 0;
};

class EventCenterSection : public SpriteLayoutElement {
public:
    int GetClaimableCount() const { return claimableCount; }

protected:
    int claimableCount = 0;   // the number of rewards that the player can take
};

// A block in a layout. Calls `changed` when its height has changed, so that the layout can move the other blocks.
class SpriteLayoutFixedSizeElement : public Engine::Component {
public:
    Engine::Event<SpriteLayoutFixedSizeElement&> changed;

    virtual float GetHeight() const { return GetTransform().GetSize().y; }
    virtual void SetHeight(float height) { GetTransform().SetHeight(height); }
    virtual int GetClaimableCount() const { return claimableCount; }
    virtual void SetClaimableCount(int count) { claimableCount = count; }
    virtual void Refresh() = 0;

    void NotifyChange() { changed(*this); }

private:
    int claimableCount = 0;
};

}  // namespace Corvex::Zuzivaz
