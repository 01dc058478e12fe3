#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class Button;
}

namespace Corvex {

// Darkens a city's map, except for highlighted objects. Shows an explanation and a back button.
class HighlightLayer : public Engine::Component {
public:
    static constexpr int sortingOrder = 50;   // objects on the map with a higher order aren't darkened
    static constexpr double fadeDuration = 0.3;

    void Prepare(const std::string& explanation, Engine::Transform& map);
    CommandLibrary::CommandEnumerator Fade(bool isShown);

    const Engine::Handle<Engine::Button>& GetBackButton() const { return backButton; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> explanationText;
    Engine::Handle<Engine::Button> backButton;
    Engine::Handle<Engine::Image> darkLayerTemplate, darkLayer;   // `darkLayer` is a copy of `darkLayerTemplate` on the map
    Engine::Handle<Engine::SceneObject> frame;
    bool isWanted = false;
};

}  // namespace Corvex
