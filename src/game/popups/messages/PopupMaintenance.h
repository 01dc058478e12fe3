#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// The game can't be played for a while. Nobody can close it: it goes when that is over.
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
