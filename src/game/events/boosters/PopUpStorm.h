#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct PopupStormData : PopupDataBase {
    bool eventOver = false;
};

// Tells the player that the storm booster has become active, or that its effect is over.
class PopUpStorm : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> header;
    Engine::Handle<Engine::SceneObject> activationContent, eventOverContent;
};

}  // namespace Corvex::Zuzivaz
