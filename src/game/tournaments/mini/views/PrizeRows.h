#pragma once

#include <string>
#include <vector>

#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// The goods of a prize. More than three stand in rows, below the first one; those of the grand prize side by side, and from six
// on in two halves. The panels around them grow by as much.
class PrizeRows : public Engine::Component {
public:
    void Show(const std::string& bundleId);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<int> Split(int count) const;   // how many stand in each row

    Engine::Handle<RewardItemCreator> itemTemplate;
    bool isGrandPrize = false;
    std::vector<Engine::Handle<Engine::Transform>> panels;
    std::vector<Engine::Vector2> panelSizes;   // around one row
};

}  // namespace Corvex
