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

// Returns how much of a good the player can win, as the help page shows it: a time, gold, or a number such as "5x".
std::string DescribeAmount(GoodType type, int amount) {
    if (GoodAssets::IsDurationItem(type)) {   // for example unlimited use of a booster, for a number of minutes
        const std::string noLabel;            // the page needs no text before or after the time
        return TimeHelper::GenerateTimeString(noLabel, std::chrono::minutes(amount), noLabel, /*useFullWords=*/false,
                                              /*addOne=*/false);   // the exact time, not rounded up
    }
    if (type == GoodType::Gold) return Extension::StringExtensions::AsGoldCoinString(amount, /*inFront=*/false);
    return fmt::format("{}x", amount);
}

}  // namespace

void BattlePassRewardQuantity::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, type, text); }

void PopupBattlePassHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, scrollHelpPage, freeQuantityPanels, paidQuantityPanels);
}

// Shows how much of each good the player can win in the whole city pass, with and without the golden ticket.
void PopupBattlePassHelp::UpdatePopup(const PopupData&) {
    scrollHelpPage->Init(/*page=*/0);
    const BattlePassSetting& pass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>();
    ShowTotals(freeQuantityPanels, pass.GetAllRewards(/*paid=*/false));
    ShowTotals(paidQuantityPanels, pass.GetAllRewards(/*paid=*/true));
}

void PopupBattlePassHelp::ShowTotals(const Panels& panels, const std::vector<Bundle>& rewards) {
    Bundle total;
    for (const Bundle& reward : rewards) total.AddGoods(reward);
    for (const auto& panel : panels) panel.text->SetText(DescribeAmount(panel.type, total[panel.type]));
}

}  // namespace Corvex::Zuzivaz
