#pragma once

#include <string>
#include <vector>

#include "engine/text/Text.h"

namespace Corvex {

// Letters a text in one of several styles, by number.
class TextColorOverrider : public Engine::Component {
public:
    void SetMaterial(int colorIndex);   // the first one for a number that there isn't

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<std::string> materials;
    Engine::Handle<Engine::Text> target;   // on the same object
};

}  // namespace Corvex
