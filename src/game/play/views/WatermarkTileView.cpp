#include "game/play/views/WatermarkTileView.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/content/AddressableManager.h"
#include "game/content/EventAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(WatermarkTileView)

void WatermarkTileView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, text, icon);
}

// The small task for which players collect the fireflies ("watermarks") decides how they look. Without such a task, does nothing.
void WatermarkTileView::LoadSkin(const std::function<void(const Engine::SpriteRef&)>& callback) {
    const auto triggers = DataFramework::Get<TriggerManager>();
    const MicroEvent* event = triggers ? triggers->GetMicroEventsManager().GetCurrentWatermarkEvent() : nullptr;
    if (!event) return;
    const std::string address = MicroEventAddressable(event->skin).GetEventOnTileWatermarkSpriteAddress();
    DataFramework::Get<AddressableManager>()->LoadAddressableAsset<Engine::Sprite>(address, callback);
}

}  // namespace Corvex::Zuzivaz
