#include "game/store/lives/FreeHeartAdManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;

REGISTER_COMPONENT(FreeHeartAdManager)

namespace {

UserConsumables& GetConsumables() { return DataFramework::Get<UserDataBehaviour>()->GetConsumables(); }
GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

std::string GetCountdown(int seconds) {
    const std::string rest = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
    return seconds < 3600 ? rest : fmt::format("{:02}:{}", seconds / 3600, rest);
}

}  // namespace

Bundle FreeHeartAdManager::GetBundle() {
    const auto entry = GetConfig().GetUI().shopPopup.GetProductByType(UserInterface::ProductType::FreeHeart);
    return entry->GetBundle().value_or(Bundle());
}

bool FreeHeartAdManager::IsPossible() const {
    const UserConsumables& consumables = GetConsumables();
    return GetConfig().GetAdsConfiguration().IsFreeHeartAllowed() && consumables.GetFreeHeartCooldownLeft() <= 0 &&
           !consumables.HasMaxHearts() && !consumables.GetUnlimitedHeartsActive() && GetBundle()[GoodType::Heart] > 0;
}

void FreeHeartAdManager::Inject(Purchasable::ShopItemBarView& card) {
    view = card;
    card.InjectAction([self = Engine::Handle(this)] {
        if (self) self->OnFreeHeartButtonPressed();
    });
    OnUpdate();
}

void FreeHeartAdManager::OnUpdate() {
    if (!view) return;
    const double left = GetConsumables().GetFreeHeartCooldownLeft();
    view->SetMessage(left > 0 ? Translate("pu_newHearts_cooldown_v2", GetCountdown(static_cast<int>(left))) : Translate("watch_ad"));
    view->SetLocked(IsLocked());
}

void FreeHeartAdManager::OnFreeHeartButtonPressed() {
    if (IsPossible()) return StartAd(RewardedVideoType::FreeHeart);
    Popup::PopupManager::GetInstance().ShowToast(
        GetConsumables().HasMaxHearts()
            ? Translate("pu_error_heartsFull")
            : Translate("pu_error_noHeartAdAvailable", GetConfig().GetUI().GetFreeHeartByAdCooldownMinutes()));
}

void FreeHeartAdManager::OnAdFinished(bool rewarded) {
    if (!rewarded) return;
    const AnalyticsItemReceivedData record(ItemAction::AdsBonus, ItemReceivedReason::FreeHeartAdManager,
                                           ItemReceivedReasonGroup::FreeHeart);
    Bundle bundle = GetBundle();
    GetConsumables().UpdateVirtualGoods(record, &bundle);
    GetConsumables().SetFreeHeartCooldownSeconds(GetConfig().GetUI().GetFreeHeartByAdCooldownMinutes() * 60);
}

}  // namespace Corvex::Zuzivaz
