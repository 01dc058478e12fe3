#include "game/store/PopUpNewHearts.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/VirtualGoodsHandler.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopUpNewHearts)

namespace {

constexpr const char* refillBundle = "virtualFullHeartRefill-1.0.0";

UserConsumables& GetConsumables() { return DataFramework::Get<UserDataBehaviour>()->GetConsumables(); }
GameConfigurationWrapper& GetConfiguration() { return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration(); }

}  // namespace

std::string PopUpNewHearts::GetRefillingTime() {
    const int seconds = std::max(static_cast<int>(GetConsumables().GetNextHeartInSeconds()), 0);
    return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60);
}

void PopUpNewHearts::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, refillTime, refillCost, refillButton);
}

void PopUpNewHearts::OnCreate() {
    PopupBase::OnCreate();
    refillButton->clicked.Add(this, &PopUpNewHearts::OnRefill);
}

void PopUpNewHearts::UpdatePopup(const PopupData& newData) {
    isClosing = false;
    data = Expect<HeartsPuData>(newData);
    if (!data) return;
    onClose = data->onClose;
    const auto bundle = GetConfiguration().GetBundleById(refillBundle);
    const Product* product = bundle ? GetConfiguration().GetProductById(bundle->productId) : nullptr;
    refillButton->SetInteractable(product && GetConsumables().GetGold() >= product->price.gold);
    if (product) refillCost->SetText(fmt::to_string(product->price.gold));
}

void PopUpNewHearts::OnUpdate() {
    refillTime->SetText(GetRefillingTime());
    if (data && GetConsumables().GetHearts() > 0 && !std::exchange(isClosing, true)) ClosePU();
}

void PopUpNewHearts::OnRefill() {
    using enum VirtualGoodsHandler::ConsumeVirtualGoodResponseType;
    const auto bundle = GetConfiguration().GetBundleById(refillBundle);
    const auto reason = AnalyticsDataDispatching::ItemReceivedReason::HeartRefill;
    if (bundle && DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(*bundle, reason, {}) == Successful) {
        GetConsumables().RefillHearts();
    }
}

void PopUpNewHearts::ClosePU(int closeLevel) {
    Popup::PopupManager::GetInstance().ClosePU(closeLevel, [data = data] {
        const auto& next = GetConsumables().GetHearts() > 0 ? data->play : data->leave;
        if (next) next();
    });
}

}  // namespace Corvex::Zuzivaz
