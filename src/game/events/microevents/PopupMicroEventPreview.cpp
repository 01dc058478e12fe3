#include "game/events/microevents/PopupMicroEventPreview.h"

#include "engine/scene/ComponentTypes.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupMicroEventPreview)

void PopupMicroEventPreview::Open(const Bundle& reward) {
    GiftBoxPreviewData data;
    data.list = reward.goods;
    Popup::PopupManager::GetInstance().ShowPopup<PopupMicroEventPreview>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz
