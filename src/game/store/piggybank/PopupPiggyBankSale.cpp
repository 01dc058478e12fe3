#include "game/store/piggybank/PopupPiggyBankSale.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupPiggyBankSale)

namespace {

PiggySaleSetting& GetSetting() { return GetPlayer().GetProgress().GetEvent<PiggySaleSetting>(); }

}  // namespace

void PopupPiggyBankSale::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, timedText, openButton);
}

// The button leads to the piggy bank. The code that has opened this popup only notes that, and opens the piggy bank when this popup
// has closed.
void PopupPiggyBankSale::OnCreate() {
    PopupBase::OnCreate();
    openButton->clicked.Add(*this, [this] {
        if (data && data->onBankWanted) data->onBankWanted();
        ClosePopup();
    });
}

// Shows how much additional gold the player gets during the sale. When they have seen the popup, it doesn't appear again before the
// next sale, or the next start of the game.
void PopupPiggyBankSale::UpdatePopup(const PopupData& newData) {
    data = newData.As<PiggySalePopupData>();
    const PiggySale* sale = GetSetting().GetCurrentSale();
    headerText->SetText(Translate("pu_piggybank_sale_coins", sale ? sale->GetCurrentSalePercentage() : 0));
    onSeen = [] { shownThisSession = true; };   // called when the player closes the popup; false again when the next sale begins
}

void PopupPiggyBankSale::OnUpdate() {
    timedText->SetText(GetSetting().GetTimeLeft());
    if (!GetSetting().GetCurrentSale()) Close();   // the sale has ended while the popup was open
}

}  // namespace Corvex::Zuzivaz
