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
    AUTHORED(fields, headerText, descriptionText, yesText, noText, yesButton, noButton);
}

void PopupYesNo::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(headerText, descriptionText, yesText, noText);
    yesButton->clicked.Add(this, &PopupYesNo::OnOption1);
    noButton->clicked.Add(this, &PopupYesNo::OnOption2);
}

// Shows a question with two answers. Callers can replace the texts "Yes" and "No".
void PopupYesNo::UpdatePopup(const PopupData& newData) {
    isChosen = false;
    const auto data = Expect<YesNoData>(newData);
    if (!data) return;
    descriptionText->SetText(data->localizedOverrideText.empty() ? Translate(data->locaIdText)
                                                                 : data->localizedOverrideText);
    descriptionText->maxSize = data->maxFontSize;
    headerText->SetText(Translate(data->locaIdHeader));
    yesText->SetText(Translate(data->locaIdOption1.empty() ? "button_yes" : data->locaIdOption1));
    noText->SetText(Translate(data->locaIdOption2.empty() ? "button_no" : data->locaIdOption2));

    // The answer that loses nothing is green.
    Paint(*yesButton, *yesText, /*isGreen=*/!data->isLoss);
    Paint(*noButton, *noText, /*isGreen=*/data->isLoss);

    onOption1 = data->onOption1;
    onOption2 = data->onOption2;
    closeAfterChoosing = data->closeAfterChoosing;
    // By default, the phone's back button means "No". But if that wouldn't close the popup, the back button presses the popup's
    // close button: see TryBackButtonTrigger().
    onBackButton = data->onBackButton;
    if (!onBackButton && closeAfterChoosing) onBackButton = [this] { OnOption2(); };
    showCurrency = data->showCurrency;
    animateCurrencyBar = data->animateCurrencyBar;
    amountNecessaryForPurchase = data->amountNecessaryForPurchase;
    ASSERT_PRESENT(onOption1, onOption2);
}

void PopupYesNo::OnOption1() { Commands::RunOn(ChooseOption1(), *this); }

// The player has chosen the first option, which may cost gold. If they have too little, PlayWiggleAnimation() first lets the gold
// counter shake. The action runs in any case, and has to check the amount itself.
CommandLibrary::CommandEnumerator PopupYesNo::ChooseOption1() {
    if (currencyBar && animateCurrencyBar) currencyBar->PlayWiggleAnimation(amountNecessaryForPurchase);
    co_yield Commands::WaitWhile([this] { return currencyBar && currencyBar->IsAnimating(); });
    if (isChosen) co_return;   // the player has tapped twice, or has chosen the other option meanwhile
    isChosen = true;
    const auto action = onOption1;   // a copy, because OnDisable() clears onOption1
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

// Asks a question that the player can also dismiss: then the answer is empty, not "no".
void AskWithDismissal(YesNoData question, std::function<void(std::optional<bool>)> answered, Popup::OpenFlags flags, bool forced) {
    struct Answer {
        std::function<void(std::optional<bool>)> callback;
        std::optional<bool> isYes = {};   // empty until the player chooses
    };
    const auto answer = std::make_shared<Answer>(std::move(answered));
    question.onOption1 = [answer] { answer->isYes = true; };
    question.onOption2 = [answer] { answer->isYes = false; };
    question.onBackButton = [] { PopupManager::GetInstance().ClosePopup(); };   // dismisses the question
    question.closeAfterChoosing = true;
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
// has answered. Other popups wait until the clouds are gone, so this popup has to be forced.
void AskForDownload(std::function<void(bool)> answered) {
    YesNoData question;
    question.locaIdHeader = "pu_downloadRequired_header";
    question.locaIdText = "pu_downloadRequired_body";
    Ask(std::move(question), std::move(answered), {}, /*forced=*/true);
}

}  // namespace Corvex::Zuzivaz
