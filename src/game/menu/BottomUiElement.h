#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/menu/BottomUiEventContainer.h"
#include "game/widgets/buttons/Button.h"
#include "game/widgets/items/IconElementBehaviour.h"

namespace Corvex {

// A button of the bottom bar. The selected button is wider, with a raised icon and the page's name.
class BottomUiElement : public Engine::Component {
public:
    struct IconSprites {
        Engine::SpriteRef glowSprite, backgroundSprite, iconSprite;

        void Describe(Engine::Fields& fields);
    };
    void SetSprites(const IconSprites& sprites);

    // The first two functions take effect at once. The other two return animations.
    void SetBaseWidth(float width);
    void SetSelected(bool selected);
    CommandLibrary::CommandDelegate ResizeAndMove(float width, double time, float x);
    CommandLibrary::CommandDelegate SetSelected(bool selected, double time);

    const Engine::Handle<UI::Button>& GetButton() const { return button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Transform> iconTrans;
    Engine::Handle<Engine::Image> icon, outline, glow;   // `outline` is visible if the button isn't selected, and `glow` if it is
    Engine::Handle<Engine::Text> text;
    Engine::Handle<BottomUiEventContainer> eventContainer;
    Engine::Handle<UI::Button> button;
    Engine::Handle<IconElementBehaviour> iconElement;   // an icon that changes with the selection; may be null
    float basePos = 0;                                  // the icon's height if the button isn't selected
};

}  // namespace Corvex
