#pragma once

#include <string>

#include "engine/text/Text.h"

namespace Corvex {

// Adapts the size of a text and its frame to the content. If the frame would be too large, the font gets smaller.
class TextFitter : public Engine::Component {
public:
    void ChangeText(const std::string& newText);
    const Engine::Handle<Engine::Text>& GetText();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;   // fits the frame again when the text has changed, for example with the language

private:
    void Fit();

    Engine::Handle<Engine::Transform> textContext;   // the frame around the text
    Engine::Vector2 minSize = {0, 0}, maxSize = {0, 0}, borders = {0, 0};
    int preferredFontSize = 36;
    Engine::Handle<Engine::Text> text;
    std::string fitted;
};

}  // namespace Corvex
