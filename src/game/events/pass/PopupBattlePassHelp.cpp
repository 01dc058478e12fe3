#include "game/events/pass/PopupBattlePassHelp.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupBattlePassHelp)

namespace {

std::string Write(GoodType type, int amount) {
    if (GoodAssets::IsDurationItem(type)) return TimeHelper::GenerateTimeString("", std::chrono::minutes(amount), "", false, false);
    if (type == GoodType::Gold) return Extension::StringExtensions::AsGoldCoinString(amount, false);
    return fmt::format("{}x", amount);
}

}  // namespace

void BattlePassRewardQuantity::Describe(Engine::Fields& fields) { AUTHORED(fields, type, text); }

void PopupBattlePassHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, scrollHelpPage, freeQuantityPanels, paidQuantityPanels);
}

void PopupBattlePassHelp::UpdatePopup(const PopupData&) {
    scrollHelpPage->Init(0);
    const BattlePassSetting& pass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>();
    Fill(freeQuantityPanels, pass.GetAllRewards(false));
    Fill(paidQuantityPanels, pass.GetAllRewards(true));
}

void PopupBattlePassHelp::Fill(const Panels& panels, const std::vector<Bundle>& rewards) {
    Bundle total;
    for (const Bundle& reward : rewards) total.AddGoods(reward);
    for (const auto& panel : panels) panel.text->SetText(Write(panel.type, total[panel.type]));
}

}  // namespace Corvex::Zuzivaz
