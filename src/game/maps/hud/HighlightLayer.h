#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class Button;
}

namespace Corvex {

// Darkens a city's map below what is to be seen, tells what that is, and offers the way back.
class HighlightLayer : public Engine::Component {
public:
    static constexpr int sortingOrder = 50;   // among all that stands on the map

    void Show(const std::string& explanation, Engine::Transform& map);
    CommandLibrary::CommandEnumerator Fade(bool isShown);

    const Engine::Handle<Engine::Button>& GetBackButton() const { return backButton; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> explaination;
    Engine::Handle<Engine::Button> backButton;
    Engine::Handle<Engine::Image> darkness, shade;   // the template, and its copy in the map
    Engine::Handle<Engine::SceneObject> frame;
    bool isWanted = false;
};

}  // namespace Corvex
