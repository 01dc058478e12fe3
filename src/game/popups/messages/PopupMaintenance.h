#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Tells the player that the game is under maintenance. The player can't close this popup. It closes automatically when the
// maintenance is over.
class PopupMaintenance : public PopupBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> headerText, messageText;
};

}  // namespace Corvex::Zuzivaz
