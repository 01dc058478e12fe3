#pragma once

#include <deque>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// A step in the deletion of the account. All texts are already translated.
struct DeleteAccountData : PopupDataBase {
    std::string headerText, messageText, longMessageText;
    std::string greenButtonText, redButtonText;
    std::function<void()> greenButtonAction, redButtonAction;   // the red button is hidden if redButtonAction is null
    bool withConfirmation = false;                              // the green button only works after the player has ticked a box
    bool unclosable = false;
    std::deque<DeleteAccountData> nextSteps;
};

// Shows the steps for deleting the account one after another. The green button of the last step closes the popup, so
// that its action can't be started twice.
class PopupDeleteAccount : public PopupBase {
public:
    void ClosePopup() override;

    float GetBgAlpha() const override { return 0.6f; }
    bool GetActivateAllButtonsOnOpen() const override { return false; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowStep(const DeleteAccountData& newStep);
    void ShowButtons();
    void OnGreenButton();
    void OnRedButton();

    Engine::Handle<Engine::Text> headerText, messageText, longMessageText, greenButtonText, redButtonText;
    Engine::Handle<Engine::SceneObject> longMessage;
    Engine::Handle<Engine::Button> greenButton, redButton;
    Engine::Handle<Engine::Toggle> confirmationCheckBox;
    DeleteAccountData step;
    std::deque<DeleteAccountData> nextSteps;
};

}  // namespace Corvex::Zuzivaz
