#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Part of the offer to continue a level when the player is out of moves (OOM). Shows the boosters that they get together with a
// shuffle, one above the other.
class OOMBoostersLayoutContainer : public Engine::Component {
public:
    void SetBoosters(const std::vector<std::string>& names);   // valid names are "Bomb", "Dog" and "Hint"

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<Engine::Image>> boosters;   // one picture for each booster that can be shown
    float spacing = 100;
};

}  // namespace Corvex::Zuzivaz
