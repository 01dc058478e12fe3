#pragma once

#include <string>
#include <vector>

#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// The goods of a prize. More than three stand in rows, below the first one, and the panels around them grow by as much.
class PrizeRows : public Engine::Component {
public:
    void Show(const std::string& bundleId);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<RewardItemCreator> itemTemplate;
    std::vector<Engine::Handle<Engine::Transform>> panels;
    std::vector<float> panelHeights;   // around one row
};

}  // namespace Corvex
