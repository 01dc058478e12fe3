#include "game/events/TriggerManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/popups/framework/PopupManager.h"
#include "game/store/page/PopupShop.h"

namespace Corvex {

REGISTER_COMPONENT(TriggerManager)

void TriggerManager::ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction) {
    Zuzivaz::ShopPopupData data;
    data.onClose = std::move(afterAction);
    Popup::PopupManager::GetInstance().ShowPU<Zuzivaz::PopupShop>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex
