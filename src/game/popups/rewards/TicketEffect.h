#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Moves a gate's ticket to the middle of the screen, and waits for a tap.
class TicketEffect : public PopupBase {
public:
    // Call this right after the popup was requested. newStartOnScreen is in pixels.
    void SetTicket(Engine::SpriteRef picture, Engine::Vector2 newStartOnScreen, std::function<void()> newOnClosing);

    void ClosePopup() override;
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    CommandLibrary::CommandEnumerator Lift();

    Engine::Handle<Engine::Image> ticket;
    Engine::Handle<Engine::Text> touchMe;
    Engine::Handle<Engine::SceneObject> rays;
    Engine::Vector2 startOnScreen = {0, 0};
    std::function<void()> onClosing;
    bool canClose = false;   // true once the ticket has arrived
};

}  // namespace Corvex::Zuzivaz
