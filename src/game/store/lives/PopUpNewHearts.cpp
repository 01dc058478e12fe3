#include "game/store/lives/PopUpNewHearts.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

REGISTER_COMPONENT(PopUpNewHearts)

namespace {

constexpr int longestWaitForVideo = 180;   // frames
constexpr float offerHeight = 180;   // what the store adds to the panel

UserConsumables& GetConsumables() { return DataFramework::Get<UserDataBehaviour>()->GetConsumables(); }

std::optional<Bundle> GetHeartRefillBundle() {
    const UserInterface& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    return ui.shopPopup.GetProductByType(UserInterface::ProductType::RefillHeart)->GetBundle();
}

}  // namespace

std::string PopUpNewHearts::GetRefillingTime() {
    const int seconds = std::max(static_cast<int>(GetConsumables().GetNextHeartInSeconds()), 0);
    return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60);
}

void PopUpNewHearts::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, refillTime, refillCost, refillButton, store, panel);
}

void PopUpNewHearts::OnCreate() {
    PopupBase::OnCreate();
    panelHeight = panel->GetSize().y;
    refillButton->clicked.Add(this, &PopUpNewHearts::OnRefill);
}

void PopUpNewHearts::UpdatePopup(const PopupData& newData) {
    isClosing = shopOpened = false;
    data = Expect<HeartsPuData>(newData);
    if (!data) return;
    onClose = data->onClose;
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();
    store->UpdateItems(Purchasable::ShopViewStat::Expanded);
    panel->SetHeight(panelHeight + (store->HasItems() ? offerHeight : 0));
    const auto bundle = GetHeartRefillBundle();
    const Product* product = bundle ? DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->GetProductById(bundle->productId) : nullptr;
    refillButton->SetInteractable(product);
    if (product) refillCost->SetText(fmt::to_string(product->price.gold));
}

void PopUpNewHearts::OnFadedIn() {
    const auto isMissing = [this] { return store->GetAdBehaviour()->IsLocked(); };
    Commands::RunOn(Commands::Sequence(Commands::WaitWhile(isMissing, longestWaitForVideo), Commands::Do([this] { StartFTUE(); })), *this);
}

void PopUpNewHearts::StartFTUE() {
    constexpr const char* subType = "FreeHeart";
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const FreeHeartAdManager& videos = *store->GetAdBehaviour();
    if (videos.IsLocked() || !videos.GetCard() || tutorials.HasPlayedFTUE<RewardedVideoFTUE>(subType)) return;
    tutorials.TryStartFTUE<RewardedVideoFTUE>(
        [&](RewardedVideoFTUE& tutorial) { tutorial = {videos.GetCard()->GetButton(), RewardedVideoType::FreeHeart}; }, subType);
}

void PopUpNewHearts::OnUpdate() {
    refillTime->SetText(GetRefillingTime());
    if (FTUEManager::GetInstance()->IsRunning()) return;
    if (data && !shopOpened && interactable && GetConsumables().GetHearts() > 0 && !isClosing) ClosePU();
}

void PopUpNewHearts::OnRefill() {
    using enum VirtualGoodsHandler::ConsumeVirtualGoodResponseType;
    const auto bundle = GetHeartRefillBundle();
    if (!bundle || GetConsumables().HasMaxHearts()) return;
    const auto reason = AnalyticsDataDispatching::ItemReceivedReason::HeartRefill;
    if (DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(*bundle, reason, {}) == Successful) {
        return GetConsumables().RefillHearts();
    }
    shopOpened = true;   // a life that comes meanwhile waits
    Commands::RunOn(OpenShopWithWiggleAnimation(PopupShopReason::Heart, [self = Engine::Handle(this)] {
        if (self) self->shopOpened = false;
    }), *this);
}

void PopUpNewHearts::ClosePU(int closeLevel) {
    if (std::exchange(isClosing, true)) return;
    Popup::PopupManager::GetInstance().OnceOnTop(*this, [closeLevel, data = data] {
        Popup::PopupManager::GetInstance().ClosePU(closeLevel, [data] {
            const auto& next = GetConsumables().GetHearts() > 0 ? data->play : data->leave;
            if (next) next();
        });
    });
}

}  // namespace Corvex::Zuzivaz
