#pragma once

#include <map>
#include <vector>

#include "game/popups/rewards/InterfaceReward.h"

namespace Corvex {

// The counters of what comes out of a gift box, in a fan above it: one for each kind of good, each souvenir and each
// tile set, however many small ones fly there.
class RewardCollection : public Engine::Component {
public:
    InterfaceReward& GetOrCreateItem(IconType type, int index = 0);   // of the souvenir or tile set
    const std::vector<Engine::Handle<InterfaceReward>>& GetItems() const { return items; }   // from the right
    void UpdateLayout();

    // Where the item of that number belongs if there are so many.
    Engine::Vector3 GetRotatedItemPosition(int itemCount, int itemIndex) const;
    void SetRotationDistance(float distance) { rotationDistance = distance; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<InterfaceReward> itemTemplate;
    float rotationDistance = 200;
    float rotationAngleBetweenItems = 25;   // degrees
    float room = 1000;                      // to each side

    std::vector<Engine::Handle<InterfaceReward>> items;
    std::map<std::pair<IconType, int>, Engine::Handle<InterfaceReward>> itemsByKind;
};

}  // namespace Corvex
