#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct SelfieData : PopupDataBase {
    Engine::SpriteRef landmark;
};

// Lets the player take a selfie in front of a landmark and share it. The popup opens and closes behind a scene transition.
class PopupSelfie : public PopupBase {
public:
    void Describe(Engine::Fields& fields) override;
    bool HasBGEffect() const override { return false; }

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void LetPlayerTakePicture();
    void OnTakeSelfieButtonClicked();
    void OnBackButtonClicked() { Leave(/*errorOccured=*/false); }
    Engine::Routine Share();
    void Leave(bool errorOccured);

    Engine::Handle<Engine::Image> landmarkImage, selfieRawImage;
    Engine::Handle<Engine::Text> placeText;
    Engine::Handle<Engine::SceneObject> controls;                 // hidden in the shared picture
    Engine::Handle<Engine::SceneObject> takingMode, chosingMode;
    Engine::Handle<Engine::Button> takeButton, retakeButton, shareButton, backButton;
    bool isSharing = false, isLeaving = false;
};

}  // namespace Corvex::Zuzivaz
