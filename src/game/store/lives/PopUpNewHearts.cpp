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
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/lives/HeartItemManager.h"
#include "game/store/lives/IUnclaimedLives.h"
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
constexpr double growDuration = 0.2;   // in seconds; must be shorter than the delay before goods fly to their counters

}  // namespace

void PopUpNewHearts::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, message, refillTime, refillCost, refillButton, shopButton, store, panel, livesTemplate);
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

// Called before this popup opens, because the player has no lives. They can buy all of their lives back ("refill"), or get a life
// for free, for example by watching a video.
void PopUpNewHearts::UpdatePopup(const PopupData& newData) {
    shopOpened = isTeaching = false;
    data = Expect<HeartsPuData>(newData);
    if (!data) return;
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // the video for the free life
    store->UpdateItems(Purchasable::ShopViewStat::Expanded);          // creates the free offers
    MakeRoomForFreeOffers();
    refill = GoldOffer::Find(HeartItemManager::GetHeartRefillBundle());
    refillButton->SetInteractable(refill.has_value());
    refillCost->SetText(refill ? fmt::to_string(refill->price) : "");
}

// Makes the popup higher, so that all free offers fit into it. They are in `store`, a list like in the shop.
void PopUpNewHearts::MakeRoomForFreeOffers() {
    const auto offers = store->GetComponentsInChildren<Purchasable::ShopItemBarView>(/*withInactive=*/true);   // not visible yet
    const float heightOfOffers = offerHeight * static_cast<float>(offers.size());
    panel->SetHeight(panelHeight + heightOfOffers);
    const float storeScale = store->GetTransform().GetLocalScale().y;   // the list is drawn at another scale than the popup
    store->GetTransform().SetHeight(storeMargin + heightOfOffers / storeScale);
}

void PopUpNewHearts::OnEnable() {
    PopupBase::OnEnable();
    StartRoutine(TeachFreeHeart());
}

// Called when this popup opens, because the player has no lives. They can get one for watching a video. If they don't know this
// yet, a tutorial points at the button for the video.
Engine::Routine PopUpNewHearts::TeachFreeHeart() {
    FTUEManager& tutorials = *FTUEManager::GetInstance();   // FTUE: a tutorial
    if (tutorials.HasPlayedFTUE<RewardedVideoFTUE>("FreeHeart")) co_return;
    // Wait until the popup has opened, and a video is loaded. If this takes too long, the tutorial has to wait until the next time.
    const FreeHeartAdManager& videos = *store->GetAdBehaviour();   // GetCard() is the item that offers the video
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

// This popup is open while the player has no lives. It shows the time until they get the next one. As soon as they have a life, the
// popup closes, and the level starts that they wanted to play.
void PopUpNewHearts::OnUpdate() {
    const int lives = GetPlayer().GetConsumables().GetHearts();
    if (lives < 1) {
        ShowWhereLivesComeFrom();
        return;
    }
    if (GoodsFlight::IsUnderWay()) return;   // the new lives are still flying to their counter
    refillTime->SetText(fmt::format("x{}", lives));
    const bool isFullyOpen = data && interactable;   // false while the popup moves into view
    const bool isInShop = shopOpened;                // the player can finish what they are doing there
    if (isFullyOpen && !isInShop) ClosePopup();
}

// Shows the time until the player gets the next life. If other players have sent them lives, the popup also says that these are in
// the inbox, so that nobody waits or pays although they have some.
void PopUpNewHearts::ShowWhereLivesComeFrom() {
    const auto inbox = DataFramework::Find<IUnclaimedLives>();
    const bool areLivesInInbox = inbox && inbox->CountUnclaimedLives() > 0;
    message->SetText(Translate(areLivesInInbox ? "pu_newHearts_inbox" : "pu_newHearts_text"));
    refillTime->SetText(HeartItemManager::GetRefillingTime());
}

// Buys as many lives as the player can have. If they don't have enough gold, the shop opens instead.
void PopUpNewHearts::OnRefill() {
    if (!refill || GetPlayer().GetConsumables().HasMaxHearts()) return;
    if (!refill->guard.HasPlayerSeenPrice()) return;   // the popup has just opened, so the tap was probably an accident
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

// Called when the player has bought lives in this popup. A heart with the number of lives appears on the button, and then flies to
// the counter for lives.
void PopUpNewHearts::ShowLives() {
    InterfaceReward& heart = Engine::SceneObject::Instantiate(livesTemplate, &refillButton->GetTransform());
    heart.SetIconType(IconType::Heart);
    heart.SetAmount(GetPlayer().GetConsumables().GetHearts());   // the player had no lives before, so they have bought all of these
    GoodsFlight::Begin({{.reward = heart, .onHold = nullptr}});   // null: the counter already shows the lives

    // The flight begins after a short delay. In this time, the heart grows to its full size.
    const Engine::Vector3 fullSize = heart.GetTransform().GetLocalScale();
    heart.GetTransform().SetLocalScale(Engine::Vector3(0));
    Commands::RunOn(Commands::ScaleTo(heart.GetTransform(), fullSize, growDuration, Ease::OutBack()), heart);
}

void PopUpNewHearts::OpenShop() {
    shopOpened = true;   // don't close if the player gets a life while the shop is open
    DataFramework::Get<Popup::IShop>()->ShowShopPopup(PopupShopReason::Heart, [self = Engine::Handle(this)] {
        if (self) self->shopOpened = false;
    });
}

// Closes the popup. Then starts the level that the player wants to play, if they have a life by now. Otherwise, they return to the
// map: if the popup has opened in a level that they have lost, `leave` ends that level.
void PopUpNewHearts::ClosePopup() {
    if (IsInLesson()) FTUEManager::GetInstance()->EndFTUE();   // the tutorial explains a video that is no longer needed
    Close([data = data] {
        const auto& next = GetPlayer().GetConsumables().GetHearts() > 0 ? data->play : data->leave;
        if (next) next();
    });
}

}  // namespace Corvex::Zuzivaz
