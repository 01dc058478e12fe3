#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// The boosters that come with a shuffle, one above the other.
class OOMBoostersLayoutContainer : public Engine::Component {
public:
    void SetBoosters(const std::vector<std::string>& names);   // "Bomb", "Dog", "Hint"

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<Engine::Image>> boosters;   // as many as there may be
    float spacing = 100;
};

}  // namespace Corvex::Zuzivaz
