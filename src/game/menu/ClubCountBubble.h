#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// The bubble on the button of the club page. It is green if the player can ask for hearts. Otherwise it shows how many
// members the player can help.
class ClubCountBubble : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(RefreshRegularly()); }

private:
    Engine::Routine RefreshRegularly();
    void Refresh();
    void Show(const Engine::SpriteRef& look, int count);

    Engine::Handle<Engine::Text> amountText;
    Engine::Handle<Engine::Image> bubbleRenderer;
    Engine::SpriteRef greenBubbleSprite, redBubbleSprite;
};

}  // namespace Corvex
