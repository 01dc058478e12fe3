#pragma once

#include <deque>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// A step on the way to deleting the account. Texts are ready to be shown.
struct DeleteAccountData : PopupDataBase {
    std::string headerText, messageText, longMessageText;
    std::string greenButtonText, redButtonText;
    std::function<void()> greenButtonAction, redButtonAction;   // without the second there is no red button
    bool withConfirmation = false;                              // the green one waits for a tick
    bool unclosable = false;
    std::deque<DeleteAccountData> nextSteps;
};

// Leads the player through the steps. The green button of the last one closes it, so that nothing is started twice.
class PopupDeleteAccount : public PopupBase {
public:
    void ClosePU() override;

    float GetBgAlpha() const override { return 0.6f; }
    bool GetActivateAllButtonsOnOpen() const override { return false; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowStep(const DeleteAccountData& newStep);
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
