#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class Text;
}

namespace Corvex {

// A tool that brings the texts of a scene down to plain ones: one font, whole sizes and the nine usual places.
class TextToUI : public Engine::Component {
public:
    void ConvertAll();
    void ConvertToUIText(Engine::Text& text) const;

    void Describe(Engine::Fields& fields) override;

private:
    bool IsIgnored(const std::string& objectName) const;

    std::vector<Engine::Handle<Engine::SceneObject>> replacementRoots;
    std::string replacementFont;
    std::vector<std::string> objectNamesToIgnore;   // parts of names
};

}  // namespace Corvex
