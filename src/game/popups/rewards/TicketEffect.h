#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Lifts a gate's ticket from where it hung to the middle of the screen, until the player taps.
class TicketEffect : public PopupBase {
public:
    // Right after it was opened. The place is one of the screen, in pixels.
    void PassTicket(Engine::SpriteRef picture, Engine::Vector2 screenPlace, std::function<void()> newEndAction);

    void ClosePU() override;
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    CommandLibrary::CommandEnumerator Lift();

    Engine::Handle<Engine::Image> ticket;
    Engine::Handle<Engine::Text> touchMe;
    Engine::Handle<Engine::SceneObject> rays;
    Engine::Vector2 start = {0, 0};
    std::function<void()> endAction;
    bool blockButton = true;
};

}  // namespace Corvex::Zuzivaz
