#include "game/store/page/PopupPiggyBankHelp.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupPiggyBankHelp)

void PopupPiggyBankHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, explanationTextfield);
}

void PopupPiggyBankHelp::OnEnable() {
    PopupBase::OnEnable();
    const auto& bank = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank;
    explanationTextfield->SetText(Translate("pu_pb_help_text", bank.minGoldPurchase, bank.maxGoldPurchase));
}

}  // namespace Corvex::Zuzivaz
