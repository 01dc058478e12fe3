#pragma once

#include <string>
#include <vector>

#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// Shows the goods of a prize in rows of up to three. The goods of the grand prize stand in one row, or in two if there
// are more than five. The panels around the goods grow with the rows.
class PrizeRows : public Engine::Component {
public:
    void Show(const std::string& bundleId);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<int> Split(int count) const;   // returns the number of goods in each row
    void ResizePanels(int rowCount, int longestRow);

    Engine::Handle<RewardItemCreator> itemTemplate;
    bool isGrandPrize = false;
    std::vector<Engine::Handle<Engine::Transform>> panels;
    std::vector<Engine::Vector2> panelSizes;   // sizes of the panels if there is only one row
};

}  // namespace Corvex
