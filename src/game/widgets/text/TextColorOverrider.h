#pragma once

#include <string>
#include <vector>

#include "engine/text/Text.h"

namespace Corvex {

// Switches a text between several font styles.
class TextColorOverrider : public Engine::Component {
public:
    void SetStyle(int styleIndex);   // uses the first style if the index is invalid

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<std::string> materials;
    Engine::Handle<Engine::Text> target;   // component of the same object
};

}  // namespace Corvex
