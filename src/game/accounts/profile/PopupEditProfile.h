#pragma once

#include <string>

#include "engine/ui/InputField.h"
#include "game/content/PlayerImage.h"
#include "game/foundation/settings/Setting.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Where the player gives himself a name, a picture and a frame. The field shows the name that is stored; a new one is
// stored once it has been found decent.
class PopupEditProfile : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    bool GetActivateAllButtonsOnOpen() const override { return false; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnNameChanged(const std::string& newName);
    void Store(const std::string& name);
    void ShowStoredName();
    void OnProfileChanged(Setting<>&) { ShowStoredName(); }

    Engine::Handle<UI::PlayerImage> playerImage;
    Engine::Handle<Engine::InputField> nameInput;
    Engine::Handle<Engine::Button> picturesButton, framesButton;
    int askedNames = 0;   // only what is said of the last one counts
};

}  // namespace Corvex::Zuzivaz
