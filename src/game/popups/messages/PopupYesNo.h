#pragma once

#include <optional>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct YesNoData : PopupDataBase {
    std::function<void()> onOption1, onOption2;
    std::string locaIdHeader, locaIdText;
    std::string locaIdOption1, locaIdOption2;   // "Yes" and "No" if empty
    std::string localizedOverrideText;          // a translated text in place of that of locaIdText
    bool isLoss = false;                        // "Yes" gives something up: "No" has the friendly colour
    bool closeAfterChoosing = false;
    float maxFontSize = 55;
    bool showCurrency = false, animateCurrencyBar = true;
    int amountNecessaryForPurchase = 0;
};

// Asks a question with two answers, of which one counts.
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
    bool TakeChoice();
    CommandLibrary::CommandEnumerator ChooseOption1();

    Engine::Handle<Engine::Text> headerText, descriptionText, yesText, noText;
    Engine::Handle<Engine::Button> yesButton, noButton;
    std::function<void()> onOption1, onOption2;
    bool isChosen = false;
    bool closeAfterChoosing = false;
    bool showCurrency = false, animateCurrencyBar = true;
    int amountNecessaryForPurchase = 0;
};

// Asks the player. The answer comes once, when the question has gone: whoever closes it in another way, or can't be asked,
// has said no. The question needs texts only. A forced one doesn't wait for popups that are opening.
void Ask(YesNoData question, std::function<void(bool isYes)> answered, Popup::OpenFlags flags = {}, bool forced = false);
void Ask(const char* headerKey, const char* textKey, std::function<void(bool isYes)> answered);

// Where "No" leads somewhere, too: whoever closes the question in another way, or can't be asked, has said neither.
void AskForWay(YesNoData question, std::function<void(std::optional<bool> isYes)> answered, Popup::OpenFlags flags = {},
               bool forced = false);

void AskWhetherToQuit();                                         // and does it
void AskForDownload(std::function<void(bool isYes)> answered);   // of a city, over mobile data

}  // namespace Corvex::Zuzivaz
