#include "game/accounts/popups/PopupDeleteAccount.h"

#include "engine/scene/Fields.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupDeleteAccount)

void PopupDeleteAccount::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, headerText, messageText, longMessageText, greenButtonText, redButtonText, longMessage, greenButton, redButton,
             confirmationCheckBox);
}

void PopupDeleteAccount::OnCreate() {
    PopupBase::OnCreate();
    greenButton->clicked.Add(this, &PopupDeleteAccount::OnGreenButton);
    redButton->clicked.Add(this, &PopupDeleteAccount::OnRedButton);
    onBackButton = [this] {
        if (redButton->GetObject().IsActiveSelf()) OnRedButton();   // only works while the player can still cancel
    };
    confirmationCheckBox->changed.Add(*this, [this](bool isOn) { greenButton->SetInteractable(isOn); });
}

void PopupDeleteAccount::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<DeleteAccountData>(newData);
    if (!data) return;
    nextSteps = data->nextSteps;
    ShowStep(*data);
}

void PopupDeleteAccount::ShowStep(const DeleteAccountData& newStep) {
    step = newStep;
    headerText->SetText(step.headerText);
    messageText->SetText(step.messageText);
    longMessageText->SetText(step.longMessageText);
    messageText->GetObject().SetActive(!step.messageText.empty());
    longMessage->SetActive(!step.longMessageText.empty());
    if (!step.greenButtonText.empty()) greenButtonText->SetText(step.greenButtonText);
    if (!step.redButtonText.empty()) redButtonText->SetText(step.redButtonText);
    const bool canLeave = step.redButtonAction != nullptr;
    redButton->GetObject().SetActive(canLeave);
    // Without the red button, the green one is wider and in the middle.
    constexpr float widthAlone = 1.5f;
    const Engine::Transform& red = redButton->GetTransform();
    Engine::Transform& green = greenButton->GetTransform();
    green.SetAnchoredPosition({canLeave ? -red.GetAnchoredPosition().x : 0, red.GetAnchoredPosition().y});
    green.SetWidth(red.GetSize().x * (canLeave ? 1 : widthAlone));
    confirmationCheckBox->SetOnWithoutNotify(false);
    confirmationCheckBox->GetObject().SetActive(step.withConfirmation);
    greenButton->SetInteractable(!step.withConfirmation);
}

void PopupDeleteAccount::OnGreenButton() {
    const auto action = step.greenButtonAction;
    if (!nextSteps.empty()) {
        const DeleteAccountData next = std::move(nextSteps.front());
        nextSteps.pop_front();
        ShowStep(next);
    } else {
        ClosePU();
    }
    if (action) action();
}

void PopupDeleteAccount::OnRedButton() {
    const auto action = step.redButtonAction;
    ClosePU();
    if (action) action();
}

void PopupDeleteAccount::ClosePU() {
    if (!step.unclosable) PopupBase::ClosePU();
}

void PopupDeleteAccount::OnDisable() {
    step = {};
    nextSteps.clear();
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
