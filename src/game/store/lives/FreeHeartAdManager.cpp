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

// Called when the player has watched enough of a video to get a life for it. The video still covers the screen, so the player
// couldn't see how the counter changes. The returned token hides the new life from the counter. Release it after the video.
CommandLibrary::Token FreeHeart::Grant(ItemReceivedReason reason, Bundle bundle) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const int livesBefore = consumables.GetHearts();
    const AnalyticsItemReceivedData record(ItemAction::AdsBonus, reason, ItemReceivedReasonGroup::FreeHeart);
    consumables.UpdateVirtualGoods(record, &bundle);
    consumables.SetFreeHeartCooldownSeconds(std::chrono::seconds(GetPause()).count());   // until the next video
    const int newLives = consumables.GetHearts() - livesBefore;
    return consumables.HideFromCounters(GoodType::Heart, newLives);
}

// --- FreeHeartAdManager

// Players can get a life for watching a video. Called when the shop has created the item that offers this. From now on, a tap on
// the item starts the video. `bundle` contains the life.
void FreeHeartAdManager::OfferVideo(Purchasable::ShopItemBarView& card, const Bundle& bundle) {
    view = card;
    offeredBundle = bundle;
    card.InjectAction([self = Engine::Handle(this)] {
        if (self) self->OnFreeHeartButtonPressed();
    });
    UpdateCard();
}

// Shows on the shop's item whether the player can get a life for a video now, or how long they have to wait.
void FreeHeartAdManager::UpdateCard() {
    if (!view) return;
    const std::string countdown = FreeHeart::GetCountdown();
    view->SetMessage(countdown.empty() ? Translate("watch_ad") : countdown);
    view->SetLocked(IsLocked());
}

// Starts the video, or explains why the player can't get a free life now.
void FreeHeartAdManager::OnFreeHeartButtonPressed() {
    if (isLoaded && IsLoadingAd()) return;
    if (FreeHeart::IsPossible()) return StartAd(RewardedVideoType::FreeHeart);
    if (GetPlayer().GetConsumables().HasMaxHearts()) return ShowToast("pu_error_heartsFull");
    Popup::PopupManager::GetInstance().ShowToast(Translate("pu_error_noHeartAdAvailable", GetPause().count()));
}

void FreeHeartAdManager::OnAdError() { ShowToast("pu_error_NoAdAvailable"); }

void FreeHeartAdManager::OnRewarded() {
    uncountedLife = FreeHeart::Grant(ItemReceivedReason::FreeHeartAdManager, offeredBundle);
}

}  // namespace Corvex::Zuzivaz
