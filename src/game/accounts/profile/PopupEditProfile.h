#pragma once

#include <string>

#include "engine/ui/InputField.h"
#include "game/content/PlayerImage.h"
#include "game/foundation/settings/Setting.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Lets the player change their name, picture and frame. A new name is only stored if moderation has accepted it.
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
};

}  // namespace Corvex::Zuzivaz
