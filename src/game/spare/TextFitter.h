#pragma once

#include <string>

#include "engine/text/Text.h"

namespace Corvex {

// Sizes a text, and the frame around it, to what it says. Beyond the largest frame the letters shrink.
class TextFitter : public Engine::Component {
public:
    void ChangeText(const std::string& newText);
    const Engine::Handle<Engine::Text>& GetText();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;   // another language changes the text, too

private:
    void Fit();

    Engine::Handle<Engine::Transform> textContext;   // the frame
    Engine::Vector2 minSize = {0, 0}, maxSize = {0, 0}, borders = {0, 0};
    int preferredFontSize = 36;
    Engine::Handle<Engine::Text> text;
    std::string fitted;
};

}  // namespace Corvex
