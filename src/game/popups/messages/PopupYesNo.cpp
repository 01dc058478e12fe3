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

void Paint(const Engine::Button& button, Engine::Text& label, bool isFriendly) {
    button.GetComponent<Engine::Image>()->SetSprite(Engine::Sprite::Find(isFriendly ? "ui/button_green" : "ui/button_red"));
    label.SetFont(isFriendly ? "GreenButton" : "RedButton");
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

    Paint(*yesButton, *yesText, !data->isLoss);
    Paint(*noButton, *noText, data->isLoss);

    onOption1 = data->onOption1;
    onOption2 = data->onOption2;
    closeAfterChoosing = data->closeAfterChoosing;
    onBackButton = data->onBackButton;
    if (!onBackButton && closeAfterChoosing) onBackButton = [this] { OnOption2(); };
    showCurrency = data->showCurrency;
    animateCurrencyBar = data->animateCurrencyBar;
    amountNecessaryForPurchase = data->amountNecessaryForPurchase;
    ASSERT_PRESENT(onOption1, onOption2);
}

bool PopupYesNo::TakeChoice() { return !std::exchange(isChosen, true); }   // returns false if the player has already chosen

void PopupYesNo::OnOption1() { Commands::RunOn(ChooseOption1(), *this); }

CommandLibrary::CommandEnumerator PopupYesNo::ChooseOption1() {
    if (currencyBar && animateCurrencyBar) currencyBar->PlayWiggleAnimation(amountNecessaryForPurchase);
    co_yield Commands::WaitWhile([this] { return currencyBar && currencyBar->IsAnimating(); });
    if (!TakeChoice()) co_return;
    const auto choice = onOption1;
    if (closeAfterChoosing) ClosePU();
    if (choice) choice();
}

void PopupYesNo::OnOption2() {
    if (!TakeChoice()) return;
    if (onOption2) onOption2();
    if (closeAfterChoosing) ClosePU();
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

void AskWithDismissal(YesNoData question, std::function<void(std::optional<bool>)> answered, Popup::OpenFlags flags, bool forced) {
    struct Answer {
        std::function<void(std::optional<bool>)> take;
        std::optional<bool> isYes = {};
    };
    const auto answer = std::make_shared<Answer>(std::move(answered));
    question.onOption1 = [answer] { answer->isYes = true; };
    question.onOption2 = [answer] { answer->isYes = false; };
    question.onBackButton = [] { PopupManager::GetInstance().ClosePU(); };
    question.closeAfterChoosing = true;
    question.onClose = question.onUnopenable = question.onSilentError = [answer] {
        if (const auto take = std::exchange(answer->take, nullptr)) take(answer->isYes);
    };
    PopupManager::GetInstance().ShowPU<PopupYesNo>(flags, question, forced);
}

void Ask(YesNoData question, std::function<void(bool)> answered, Popup::OpenFlags flags, bool forced) {
    const auto take = [answered](std::optional<bool> isYes) { answered(isYes.value_or(false)); };
    AskWithDismissal(std::move(question), take, flags, forced);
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

void AskForDownload(std::function<void(bool)> answered) {
    YesNoData question;
    question.locaIdHeader = "pu_downloadRequired_header";
    question.locaIdText = "pu_downloadRequired_body";
    Ask(std::move(question), std::move(answered), {}, true);
}

}  // namespace Corvex::Zuzivaz
