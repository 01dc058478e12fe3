#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct PiggySalePopupData : PopupDataBase {
    std::function<void()> onBankWanted;   // called if the player wants to see the piggy bank, just before this popup closes
};

// Announces a sale. While it lasts, the player gets additional gold when they open the piggy bank.
class PopupPiggyBankSale : public PopupBase {
public:
    static inline bool shownThisSession = false;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> headerText, timedText;
    Engine::Handle<Engine::Button> openButton;
    std::shared_ptr<PiggySalePopupData> data;
};

}  // namespace Corvex::Zuzivaz
