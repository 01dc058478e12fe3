#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/words/IconType.h"

namespace Corvex {

// Marks the icon next to a counter, such as the coin next to the player's gold. Goods from gifts fly to this icon.
class GoodsCounter : public Engine::Component {
public:
    // Finds the visible counter for this good, or else the fallback counter. If there are several, returns the one that has
    // appeared last. Returns null if none is visible.
    static Engine::Handle<GoodsCounter> Find(IconType good);
    static bool IsAnyCounting();                               // true if a visible counter is still counting up

    Engine::Vector3 GetPlace() const;   // world position at which the popup camera draws objects on top of the counter
    bool IsSeen() const;                // false if the counter has moved off the screen
    void Pulse();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { activeCounters.push_back(this); }
    void OnDisable() override { std::erase(activeCounters, this); }

private:
    bool IsOnShownPage() const;

    static inline std::vector<GoodsCounter*> activeCounters;   // the latest is last

    std::vector<IconType> goods;   // empty for the fallback counter, to which all other goods fly
};

}  // namespace Corvex
