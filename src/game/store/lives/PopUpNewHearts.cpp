#include "game/store/lives/PopUpNewHearts.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/lives/HeartItemManager.h"
#include "game/store/page/ShopItemView.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(PopUpNewHearts)

namespace {

constexpr float offerHeight = 180;   // of each free offer, at the scale of the panel
constexpr float storeMargin = 26;    // around all free offers, at the scale of the store
constexpr double videoTimeout = 3;         // in seconds
constexpr double openingDuration = 0.2;    // seconds until the price can be read
constexpr double growDuration = 0.2;   // in seconds; must be shorter than the delay before goods fly to their counters

}  // namespace

void PopUpNewHearts::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, refillTime, refillCost, refillButton, shopButton, store, panel, livesTemplate);
}

void PopUpNewHearts::OnCreate() {
    PopupBase::OnCreate();
    panelHeight = panel->GetSize().y;
    refillButton->clicked.Add(this, &PopUpNewHearts::OnRefill);
    shopButton->clicked.Add(this, &PopUpNewHearts::OpenShop);
    InterfaceCurrency::goldTapped.Add(*this, [this] {
        // Ignore taps on the gold counter of a different popup.
        if (Popup::PopupManager::GetInstance().GetCurrentPopup().Get() == this) OpenShop();
    });
}

// Shows the price of a refill, and what the store offers for free. The panel grows with the number of free offers.
void PopUpNewHearts::UpdatePopup(const PopupData& newData) {
    isClosing = shopOpened = isTeaching = false;
    data = Expect<HeartsPuData>(newData);
    if (!data) return;
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // for the free life
    store->UpdateItems(Purchasable::ShopViewStat::Expanded);
    // All offers are still inactive, because the popup isn't visible yet.
    const auto offerViews = store->GetComponentsInChildren<Purchasable::ShopItemBarView>(/*withInactive=*/true);
    const float heightOfOffers = offerHeight * static_cast<float>(offerViews.size());
    panel->SetHeight(panelHeight + heightOfOffers);
    const float storeScale = store->GetTransform().GetLocalScale().y;   // the store is drawn at another scale than the panel
    store->GetTransform().SetHeight(storeMargin + heightOfOffers / storeScale);
    refill = GoldOffer::Find(HeartItemManager::GetHeartRefillBundle());
    refillButton->SetInteractable(refill.has_value());
    refillCost->SetText(refill ? fmt::to_string(refill->price) : "");
    purchaseGuard.OnPriceShown(openingDuration);   // ignores taps on the button until the player had time to read the price
}

void PopUpNewHearts::OnEnable() {
    PopupBase::OnEnable();
    StartRoutine(TeachFreeHeart());
}

// Shows the tutorial about lives for watching a video, if the player hasn't seen it yet. Skips the tutorial if no video is
// available within three seconds.
Engine::Routine PopUpNewHearts::TeachFreeHeart() {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    if (tutorials.HasPlayedFTUE<RewardedVideoFTUE>("FreeHeart")) co_return;
    const FreeHeartAdManager& videos = *store->GetAdBehaviour();
    const double deadline = Engine::Clock::GetRealtime() + videoTimeout;
    const auto isReady = [&] { return interactable && videos.GetCard() && !videos.IsLocked(); };
    co_await Engine::Until{[&] { return isReady() || Engine::Clock::GetRealtime() > deadline; }};
    if (!isReady()) co_return;
    isTeaching = tutorials.TryStartFTUE<RewardedVideoFTUE>([&](RewardedVideoFTUE& tutorial) {
        tutorial.clickTarget = videos.GetCard()->GetButton();
        tutorial.rewardedVideoType = RewardedVideoType::FreeHeart;
    }, "FreeHeart");
}

bool PopUpNewHearts::IsInLesson() const { return isTeaching && FTUEManager::GetInstance()->IsRunningFTUE<RewardedVideoFTUE>(); }

void PopUpNewHearts::OnCloseButton() {
    if (!IsInLesson()) ClosePopup();
}

// Shows the time until the next life. As soon as the player has a life, closes the popup, which then starts the level.
void PopUpNewHearts::OnUpdate() {
    purchaseGuard.Update();
    const int lives = GetPlayer().GetConsumables().GetHearts();
    if (lives > 0 && GoodsFlight::IsUnderWay()) return;   // wait until the lives have arrived at the counter
    refillTime->SetText(lives > 0 ? fmt::format("x{}", lives) : HeartItemManager::GetRefillingTime());
    const bool isInUse = data && interactable && !isClosing;   // false while the popup opens or closes
    if (lives > 0 && isInUse && !shopOpened) ClosePopup();     // players who have opened the shop can stay there
}

// Buys as many lives as the player can have. If they don't have enough gold, the shop opens instead.
void PopUpNewHearts::OnRefill() {
    if (!refill || !purchaseGuard.HasPlayerSeenPrice() || GetPlayer().GetConsumables().HasMaxHearts()) return;
    const auto reason = AnalyticsDataDispatching::ItemReceivedReason::HeartRefill;
    const auto onShopClosed = [self = Engine::Handle(this)] {
        if (self) self->shopOpened = false;
    };
    const bool isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *refill, reason, PopupShopReason::Heart, /*afterShop=*/onShopClosed);
    if (isBought) {
        GetPlayer().GetConsumables().RefillHearts();
        ShowLives();
    } else {
        shopOpened = true;   // don't close if the player gets a life while the shop is open
    }
}

// Lets the bought lives appear on the button, and fly to the counter of this popup. The popup is for players without
// lives, so the bought lives are all that the player has.
void PopUpNewHearts::ShowLives() {
    InterfaceReward& lives = Engine::SceneObject::Instantiate(livesTemplate, &refillButton->GetTransform());
    lives.SetIconType(IconType::Heart);
    lives.SetAmount(GetPlayer().GetConsumables().GetHearts());
    const CommandLibrary::Token nothingOnHold;   // the counter already shows the new lives
    GoodsFlight::Begin({{.reward = lives, .onHold = nothingOnHold}});
    // The flight starts after a short delay. Meanwhile, the icon grows to its full size.
    Engine::Transform& icon = lives.GetTransform();
    const Engine::Vector3 fullSize = icon.GetLocalScale();
    icon.SetLocalScale(Engine::Vector3(0));
    Commands::RunOn(Commands::ScaleTo(icon, fullSize, growDuration, Ease::OutBack()), lives);
}

void PopUpNewHearts::OpenShop() {
    shopOpened = true;   // don't close if the player gets a life while the shop is open
    DataFramework::Get<Popup::IShop>()->ShowShopPopup(PopupShopReason::Heart, [self = Engine::Handle(this)] {
        if (self) self->shopOpened = false;
    });
}

// Closes the popup. Then starts the level if the player has a life, or leaves it.
void PopUpNewHearts::ClosePopup() {
    if (std::exchange(isClosing, true)) return;
    if (IsInLesson()) FTUEManager::GetInstance()->EndFTUE();   // the tutorial explains a video that is no longer needed
    Close([data = data] {
        const auto& next = GetPlayer().GetConsumables().GetHearts() > 0 ? data->play : data->leave;
        if (next) next();
    });
}

}  // namespace Corvex::Zuzivaz
