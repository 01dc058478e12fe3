#pragma once

#include <map>
#include <vector>

#include "game/popups/rewards/InterfaceReward.h"

namespace Corvex {

// The counters above an open gift box, arranged in a fan. There is one counter for each kind of good, each souvenir and
// each tile set, no matter how many items fly there.
class RewardCollection : public Engine::Component {
public:
    InterfaceReward& GetOrCreateItem(IconType type, int index = 0);   // `index` is that of the souvenir or tile set
    const std::vector<Engine::Handle<InterfaceReward>>& GetItems() const { return items; }   // from right to left
    void UpdateLayout();

    // Returns the position of an item in a fan that consists of itemCount items.
    Engine::Vector3 GetRotatedItemPosition(int itemCount, int itemIndex) const;
    void SetCounterDistance(float distance) { rotationDistance = distance; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    float GetHalfWidth() const;

    Engine::Handle<InterfaceReward> itemTemplate;
    float rotationDistance = 200;
    float rotationAngleBetweenItems = 25;   // degrees
    float room = 1000;                      // available width on each side of the centre

    std::vector<Engine::Handle<InterfaceReward>> items;
    std::map<std::pair<IconType, int>, Engine::Handle<InterfaceReward>> itemsByKind;
};

}  // namespace Corvex
