#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// Stands on the button of the club's page: green while the player can ask for hearts, else how many members he can help.
class ClubCountBubble : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(LookAgain()); }

private:
    Engine::Routine LookAgain();
    void Refresh();
    void Show(const Engine::SpriteRef& look, int count);

    Engine::Handle<Engine::Text> amountText;
    Engine::Handle<Engine::Image> bubbleRenderer;
    Engine::SpriteRef greenBubbleSprite, redBubbleSprite;
};

}  // namespace Corvex
