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

// The green button continues with the next step of the deletion, and the red button cancels it. Some steps have a checkbox that the
// player must tick before they can continue.
void PopupDeleteAccount::OnCreate() {
    PopupBase::OnCreate();
    greenButton->clicked.Add(this, &PopupDeleteAccount::OnGreenButton);
    redButton->clicked.Add(this, &PopupDeleteAccount::OnRedButton);
    onBackButton = [this] {
        const bool canCancel = redButton->GetObject().IsActiveSelf();
        if (canCancel) OnRedButton();
    };
    confirmationCheckBox->changed.Add(*this, [this](bool isOn) { greenButton->SetInteractable(isOn); });
}

void PopupDeleteAccount::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<DeleteAccountData>(newData);
    if (!data) return;
    nextSteps = data->nextSteps;
    ShowStep(*data);
}

// Shows one of several texts that the player must confirm before their account is deleted. The last one can't be cancelled: it says
// goodbye, and only has a green button. Buttons keep the text of the previous step if the new one has none for them.
void PopupDeleteAccount::ShowStep(const DeleteAccountData& newStep) {
    step = newStep;
    headerText->SetText(step.headerText);
    messageText->SetText(step.messageText);
    longMessageText->SetText(step.longMessageText);
    messageText->GetObject().SetActive(!step.messageText.empty());
    longMessage->SetActive(!step.longMessageText.empty());
    if (!step.greenButtonText.empty()) greenButtonText->SetText(step.greenButtonText);
    if (!step.redButtonText.empty()) redButtonText->SetText(step.redButtonText);
    const bool canCancel = step.redButtonAction != nullptr;
    redButton->GetObject().SetActive(canCancel);
    // Without the red button, the green one is wider and in the middle.
    const float greenWidthFactor = canCancel ? 1 : 1.5f;
    const Engine::Transform& red = redButton->GetTransform();
    Engine::Transform& green = greenButton->GetTransform();
    green.SetAnchoredPosition({canCancel ? -red.GetAnchoredPosition().x : 0, red.GetAnchoredPosition().y});
    green.SetWidth(red.GetSize().x * greenWidthFactor);

    confirmationCheckBox->SetOnWithoutNotify(false);
    confirmationCheckBox->GetObject().SetActive(step.withConfirmation);
    greenButton->SetInteractable(!step.withConfirmation);
}

// Shows the next step of the deletion, or closes the popup after the last one. Then starts what the confirmed step is for, such as
// the deletion itself.
void PopupDeleteAccount::OnGreenButton() {
    const auto action = step.greenButtonAction;   // a copy, because the next step replaces it
    if (!nextSteps.empty()) {
        const DeleteAccountData next = std::move(nextSteps.front());
        nextSteps.pop_front();
        ShowStep(next);
    } else {
        ClosePopup();
    }
    if (action) action();
}

void PopupDeleteAccount::OnRedButton() {
    const auto action = step.redButtonAction;   // a copy, because closing the popup may clear it
    ClosePopup();
    if (action) action();
}

void PopupDeleteAccount::ClosePopup() {
    if (!step.unclosable) PopupBase::ClosePopup();
}

void PopupDeleteAccount::OnDisable() {
    step = {};
    nextSteps.clear();
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
