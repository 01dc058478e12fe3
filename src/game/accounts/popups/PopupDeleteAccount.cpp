#include "game/accounts/popups/PopupDeleteAccount.h"

#include "engine/scene/Fields.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupDeleteAccount)

void PopupDeleteAccount::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, messageText, longMessageText, greenButtonText, redButtonText, longMessage, greenButton,
                redButton, confirmationCheckBox);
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

// When players want to delete their account, this popup shows them several texts one after another, and they must confirm each one.
// Shows one of these texts.
void PopupDeleteAccount::ShowStep(const DeleteAccountData& newStep) {
    step = newStep;
    headerText->SetText(step.headerText);
    messageText->SetText(step.messageText);
    longMessageText->SetText(step.longMessageText);
    messageText->GetObject().SetActive(!step.messageText.empty());
    longMessage->SetActive(!step.longMessageText.empty());
    ShowButtons();

    // If there is a checkbox, the green button doesn't work before the player has ticked it.
    confirmationCheckBox->SetOnWithoutNotify(false);
    confirmationCheckBox->GetObject().SetActive(step.withConfirmation);
    greenButton->SetInteractable(!step.withConfirmation);
}

// The green button confirms the text that is shown, and the red button cancels the deletion. When the account has been deleted,
// nothing can be cancelled any more. Then there is only the green button, which is wider, and in the middle.
void PopupDeleteAccount::ShowButtons() {
    if (!step.greenButtonText.empty()) greenButtonText->SetText(step.greenButtonText);
    if (!step.redButtonText.empty()) redButtonText->SetText(step.redButtonText);
    const bool canCancel = step.redButtonAction != nullptr;
    redButton->GetObject().SetActive(canCancel);
    const Engine::Vector2 redPosition = redButton->GetTransform().GetAnchoredPosition();
    const float redWidth = redButton->GetTransform().GetSize().x;
    Engine::Transform& green = greenButton->GetTransform();
    if (canCancel) {
        green.SetAnchoredPosition({-redPosition.x, redPosition.y});
        green.SetWidth(redWidth);
    } else {
        green.SetAnchoredPosition({0, redPosition.y});
        green.SetWidth(redWidth * 1.5f);
    }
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
