#include "game/store/lives/FreeHeartAdManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;

REGISTER_COMPONENT(FreeHeartAdManager)

namespace {

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }
std::chrono::minutes GetPause() { return std::chrono::minutes(GetConfig().GetUI().GetFreeHeartByAdCooldownMinutes()); }
double GetSecondsLeft() { return GetPlayer().GetConsumables().GetFreeHeartCooldownLeft(GetPause()); }
void ShowToast(const char* text) { Popup::PopupManager::GetInstance().ShowToast(Translate(text)); }

}  // namespace

// --- FreeHeart

Bundle FreeHeart::GetBundle() {
    const auto entry = GetConfig().GetUI().shopPopup.GetProductByType(UserInterface::ProductType::FreeHeart);
    return entry->GetBundle().value_or(Bundle());
}

bool FreeHeart::IsPossible() {
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    return GetConfig().GetAdsConfiguration().IsFreeHeartAllowed() && GetSecondsLeft() <= 0 &&
           !consumables.HasMaxHearts() && !consumables.GetUnlimitedHeartsActive() && GetBundle()[GoodType::Heart] > 0;
}

// Returns how long the player has to wait for the next free life, for example "The next one in 12:34".
std::string FreeHeart::GetCountdown() {
    const double secondsLeft = GetSecondsLeft();
    if (secondsLeft <= 0) return {};
    const int seconds = static_cast<int>(secondsLeft);
    std::string time = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
    if (seconds >= 3600) time = fmt::format("{:02}:{}", seconds / 3600, time);
    return Translate("pu_newHearts_cooldown_v2", time);
}

// Grants a life for a video, and starts the pause until the next one. If all lives have refilled during the video, the player
// doesn't get another life, but they can watch the next video without waiting.
CommandLibrary::Token FreeHeart::Grant(ItemReceivedReason reason, Bundle bundle) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (consumables.HasMaxHearts()) {
        ShowToast("pu_error_heartsFull");
        return nullptr;
    }
    const int oldHearts = consumables.GetHearts();
    const AnalyticsItemReceivedData record(ItemAction::AdsBonus, reason, ItemReceivedReasonGroup::FreeHeart);
    consumables.UpdateVirtualGoods(record, &bundle);
    consumables.SetFreeHeartCooldownSeconds(std::chrono::seconds(GetPause()).count());
    return consumables.HideFromCounters(GoodType::Heart, consumables.GetHearts() - oldHearts);   // hides the new life for now
}

// --- FreeHeartAdManager

// Called when the shop has created the item for the free life. A tap on this item then starts the video.
void FreeHeartAdManager::OfferVideo(Purchasable::ShopItemBarView& card, const Bundle& bundle) {
    view = card;
    offeredBundle = bundle;
    card.InjectAction([self = Engine::Handle(this)] {
        if (self) self->OnFreeHeartButtonPressed();
    });
    OnUpdate();   // writes the text on the new item at once, not only in the next frame
}

void FreeHeartAdManager::OnUpdate() {
    if (!view) return;
    const std::string countdown = FreeHeart::GetCountdown();
    view->SetMessage(countdown.empty() ? Translate("watch_ad") : countdown);
    view->SetLocked(IsLocked());
}

// Starts the video, or explains why the player can't get a free life now.
void FreeHeartAdManager::OnFreeHeartButtonPressed() {
    if (FreeHeart::IsPossible()) return StartAd(RewardedVideoType::FreeHeart);
    if (GetPlayer().GetConsumables().HasMaxHearts()) return ShowToast("pu_error_heartsFull");
    Popup::PopupManager::GetInstance().ShowToast(Translate("pu_error_noHeartAdAvailable", GetPause().count()));
}

void FreeHeartAdManager::OnAdError() { ShowToast("pu_error_NoAdAvailable"); }

void FreeHeartAdManager::OnRewarded() {
    uncountedLife = FreeHeart::Grant(ItemReceivedReason::FreeHeartAdManager, offeredBundle);
}

}  // namespace Corvex::Zuzivaz
