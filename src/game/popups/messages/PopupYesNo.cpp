#include "game/popups/messages/PopupYesNo.h"

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/InterfaceCurrency.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupYesNo)

namespace {

void Paint(const Engine::Button& button, Engine::Text& label, bool isGreen) {
    button.GetComponent<Engine::Image>()->SetSprite(Engine::Sprite::Find(isGreen ? "ui/button_green" : "ui/button_red"));
    label.SetFont(isGreen ? "GreenButton" : "RedButton");
}

}  // namespace

void PopupYesNo::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, descriptionText, yesText, noText, yesButton, noButton);
}

void PopupYesNo::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(headerText, descriptionText, yesText, noText);
    yesButton->clicked.Add(this, &PopupYesNo::OnOption1);
    noButton->clicked.Add(this, &PopupYesNo::OnOption2);
}

// Called before the popup opens. It asks a question with two answers, usually "Yes" and "No". `newData` contains the question, and
// what the answers do.
void PopupYesNo::UpdatePopup(const PopupData& newData) {
    isChosen = false;   // the same popup may have asked another question before
    const auto data = Expect<YesNoData>(newData);
    if (!data) return;
    ShowTexts(*data);
    onOption1 = data->onOption1;
    onOption2 = data->onOption2;
    closeAfterChoosing = data->closeAfterChoosing;
    onBackButton = data->onBackButton;
    // Without an action of its own, the phone's back button means "No". But if "No" doesn't close the popup, `onBackButton` stays
    // empty, and the back button does the same as the popup's close button.
    if (!onBackButton && closeAfterChoosing) onBackButton = [this] { OnOption2(); };
    // If an answer costs gold, the popup can show how much gold the player has.
    showCurrency = data->showCurrency;
    animateCurrencyBar = data->animateCurrencyBar;
    amountNecessaryForPurchase = data->amountNecessaryForPurchase;
    ASSERT_PRESENT(onOption1, onOption2);
}

// Shows the question, and the texts and colours of both answers.
void PopupYesNo::ShowTexts(const YesNoData& data) {
    const bool isTranslated = !data.localizedOverrideText.empty();
    descriptionText->SetText(isTranslated ? data.localizedOverrideText : Translate(data.locaIdText));
    descriptionText->maxSize = data.maxFontSize;
    headerText->SetText(Translate(data.locaIdHeader));
    yesText->SetText(Translate(data.locaIdOption1.empty() ? "button_yes" : data.locaIdOption1));
    noText->SetText(Translate(data.locaIdOption2.empty() ? "button_no" : data.locaIdOption2));
    // If the player loses something with "Yes", that answer is red, and "No" is green.
    Paint(*yesButton, *yesText, /*isGreen=*/!data.isLoss);
    Paint(*noButton, *noText, /*isGreen=*/data.isLoss);
}

void PopupYesNo::OnOption1() { Commands::RunOn(ChooseOption1(), *this); }

// Called when the player taps the first answer, usually "Yes". Runs `onOption1`, the action that belongs to this answer.
CommandLibrary::CommandEnumerator PopupYesNo::ChooseOption1() {
    // The answer may cost gold. If the player has too little, their gold counter shakes first. `onOption1` runs even then, and has
    // to check the amount itself.
    if (currencyBar && animateCurrencyBar) currencyBar->PlayWiggleAnimation(amountNecessaryForPurchase);
    co_yield Commands::WaitWhile([this] { return currencyBar && currencyBar->IsAnimating(); });
    if (isChosen) co_return;   // the player has tapped twice, or has tapped the other answer while the counter was shaking
    isChosen = true;
    const auto action = onOption1;   // a copy, because the popup clears `onOption1` when it closes
    if (closeAfterChoosing) ClosePopup();
    if (action) action();
}

void PopupYesNo::OnOption2() {
    if (isChosen) return;   // the player has tapped twice
    isChosen = true;
    if (onOption2) onOption2();
    if (closeAfterChoosing) ClosePopup();
}

void PopupYesNo::OnLeaving() {
    if (currencyBar && showCurrency && animateCurrencyBar) currencyBar->PlayOutroAnimation();
}

void PopupYesNo::OnEnable() {
    if (currencyBar && showCurrency) StartRoutine(PlayCurrencyBarIntroAnimation(animateCurrencyBar));
}

void PopupYesNo::OnDisable() {
    onOption1 = onOption2 = onBackButton = nullptr;
    PopupBase::OnDisable();
}

// Asks the player a question with "Yes" and "No", and calls `answered` when the popup has closed. The player can also close the
// popup without an answer, for example with the phone's back button. Then `answered` gets an empty value.
void AskWithDismissal(YesNoData question, std::function<void(std::optional<bool>)> answered, Popup::OpenFlags flags, bool forced) {
    struct Answer {
        std::function<void(std::optional<bool>)> callback;
        std::optional<bool> isYes = {};   // empty until the player chooses
    };
    const auto answer = std::make_shared<Answer>(std::move(answered));   // shared by the callbacks below
    question.onOption1 = [answer] { answer->isYes = true; };
    question.onOption2 = [answer] { answer->isYes = false; };
    question.onBackButton = [] { PopupManager::GetInstance().ClosePopup(); };   // closes this popup without an answer
    question.closeAfterChoosing = true;
    // The first of these is called when the popup has closed, and the others if it can't open.
    question.onClose = question.onUnopenable = question.onSilentError = [answer] {
        const auto callback = std::exchange(answer->callback, nullptr);   // is called only once
        if (callback) callback(answer->isYes);
    };
    PopupManager::GetInstance().ShowPopup<PopupYesNo>(flags, question, forced);
}

void Ask(YesNoData question, std::function<void(bool)> answered, Popup::OpenFlags flags, bool forced) {
    const auto callback = [answered](std::optional<bool> isYes) { answered(isYes.value_or(false)); };
    AskWithDismissal(std::move(question), callback, flags, forced);
}

void Ask(const char* headerKey, const char* textKey, std::function<void(bool)> answered) {
    YesNoData question;
    question.locaIdHeader = headerKey;
    question.locaIdText = textKey;
    Ask(std::move(question), std::move(answered));
}

void AskWhetherToQuit() {
    Ask("pu_quitGame_header", "pu_quitGame_text", [](bool isYes) {
        if (isYes) Engine::World::Get().Quit();
    });
}

// Asks whether to download a city, because that would use the player's mobile data. Clouds may cover the screen until the player
// has answered. Usually, popups wait until the clouds are gone. This one must not wait, so it is forced.
void AskForDownload(std::function<void(bool)> answered) {
    YesNoData question;
    question.locaIdHeader = "pu_downloadRequired_header";
    question.locaIdText = "pu_downloadRequired_body";
    Ask(std::move(question), std::move(answered), {}, /*forced=*/true);
}

}  // namespace Corvex::Zuzivaz
