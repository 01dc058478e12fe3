#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class Text;
}

namespace Corvex {

// A tool that simplifies all texts of a scene: they get the same font, integer sizes and standard alignments.
class TextToUI : public Engine::Component {
public:
    void ConvertAll();
    void ConvertToUIText(Engine::Text& text) const;

    void Describe(Engine::Fields& fields) override;

private:
    bool IsIgnored(const std::string& objectName) const;

    std::vector<Engine::Handle<Engine::SceneObject>> replacementRoots;
    std::string replacementFont;
    std::vector<std::string> objectNamesToIgnore;   // parts of object names
};

}  // namespace Corvex
