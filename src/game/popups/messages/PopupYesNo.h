#pragma once

#include <optional>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct YesNoData : PopupDataBase {
    std::function<void()> onOption1, onOption2;
    std::string locaIdHeader, locaIdText;
    std::string locaIdOption1, locaIdOption2;   // if empty, the buttons say "Yes" and "No"
    std::string localizedOverrideText;          // translated text that replaces locaIdText
    bool isLoss = false;                        // true if the player loses something with "Yes"; then "No" is the green button
    bool closeAfterChoosing = false;
    float maxFontSize = 55;
    bool showCurrency = false, animateCurrencyBar = true;
    int amountNecessaryForPurchase = 0;   // if the player has less, the gold counter shakes after a tap on the first option
};

// Asks a question with two possible answers.
class PopupYesNo : public PopupBase {
public:
    void OnOption1();
    void OnOption2();
    void SetDesriptionTextState(bool isShown) { descriptionText->GetObject().SetActive(isShown); }

    float GetBgAlpha() const override { return 0.7f; }
    void OnLeaving() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowTexts(const YesNoData& data);
    CommandLibrary::CommandEnumerator ChooseOption1();

    Engine::Handle<Engine::Text> headerText, descriptionText, yesText, noText;
    Engine::Handle<Engine::Button> yesButton, noButton;
    std::function<void()> onOption1, onOption2;
    bool isChosen = false;   // true once the player has tapped one of the buttons; the next taps don't count
    bool closeAfterChoosing = false;
    bool showCurrency = false, animateCurrencyBar = true;
    int amountNecessaryForPurchase = 0;
};

// Asks the player a question. Calls `answered` exactly once, after the popup has closed. The answer is false if the
// player closes the popup without choosing, or if the popup can't open. Callbacks in `question` are ignored. With
// `forced`, the popup doesn't wait for other popups that are opening.
void Ask(YesNoData question, std::function<void(bool isYes)> answered, Popup::OpenFlags flags = {}, bool forced = false);
void Ask(const char* headerKey, const char* textKey, std::function<void(bool isYes)> answered);

// Like Ask(), but the answer is empty if the player closes the popup without choosing, or if the popup can't open. Use
// this if "Yes" and "No" both have an effect.
void AskWithDismissal(YesNoData question, std::function<void(std::optional<bool> isYes)> answered, Popup::OpenFlags flags = {},
                      bool forced = false);

void AskWhetherToQuit();                                         // quits the game if the player says yes
void AskForDownload(std::function<void(bool isYes)> answered);   // asks whether to download a city over mobile data

}  // namespace Corvex::Zuzivaz
