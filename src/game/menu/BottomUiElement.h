#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/menu/BottomUiEventContainer.h"
#include "game/widgets/buttons/Button.h"
#include "game/widgets/items/IconElementBehaviour.h"

namespace Corvex {

// One button of the bottom bar. The chosen one is wider, with its name below a raised icon.
class BottomUiElement : public Engine::Component {
public:
    struct IconSprites {
        Engine::SpriteRef glowSprite, backgroundSprite, iconSprite;

        void Describe(Engine::Fields& fields);
    };
    void SetSprites(const IconSprites& sprites);

    // At once, or as commands.
    void SetBaseWidth(float width);
    void SetSelected(bool selected);
    CommandLibrary::CommandDelegate SetSize(float size, double time, float xPos);
    CommandLibrary::CommandDelegate SetSelected(bool selected, double time);

    const Engine::Handle<UI::Button>& GetButton() const { return button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Transform> iconTrans;
    Engine::Handle<Engine::Image> icon, outline, glow;   // the outline while it isn't chosen, the glow while it is
    Engine::Handle<Engine::Text> text;
    Engine::Handle<BottomUiEventContainer> eventContainer;
    Engine::Handle<UI::Button> button;
    Engine::Handle<IconElementBehaviour> iconElement;    // whose look depends on the choice; may be missing
    float basePos = 0;   // of the icon, at rest
};

}  // namespace Corvex
