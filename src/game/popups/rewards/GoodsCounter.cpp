#include "game/popups/rewards/GoodsCounter.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/InterfaceCurrency.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(GoodsCounter)

void GoodsCounter::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, goods); }

// When the player closes a gift, each good flies to a counter on the screen: gold, for example, to the number that shows how much
// gold they have. Finds the counter for `good`.
Engine::Handle<GoodsCounter> GoodsCounter::Find(IconType good) {
    // If several screens have a suitable counter, the player sees the one that has appeared last.
    const auto findLatest = [](auto isSuitable) -> Engine::Handle<GoodsCounter> {
        const auto found = std::find_if(activeCounters.rbegin(), activeCounters.rend(), [&](const GoodsCounter* counter) {
            return isSuitable(counter->goods) && counter->IsOnShownPage();
        });
        return found == activeCounters.rend() ? nullptr : *found;
    };
    const auto ownCounter = findLatest([=](const auto& goods) { return std::ranges::count(goods, good) > 0; });
    if (ownCounter) return ownCounter;
    // Most goods have no counter of their own. They share one that has an empty list of goods.
    return findLatest([](const auto& goods) { return goods.empty(); });
}

// True while the player can see a number, such as their gold, count up.
bool GoodsCounter::IsAnyCounting() {
    return std::ranges::any_of(activeCounters, [](const GoodsCounter* counter) {
        const auto bar = counter->GetComponentInParent<InterfaceCurrency>();
        return bar && bar->IsOrWillBeCounting() && counter->IsOnShownPage() && counter->IsSeen();
    });
}

// All pages of the menu are active and lie side by side, but only the current page is opaque.
bool GoodsCounter::IsOnShownPage() const {
    const auto group = GetComponentInParent<Engine::CanvasGroup>();
    return !group || group->alpha > 0;
}

// Goods fly in front of the popup camera, but counters outside of popups belong to the main camera. So their position is converted.
Engine::Vector3 GoodsCounter::GetPlace() const {
    const Engine::Vector3 position = GetTransform().GetPosition();
    const auto& popupCamera = Popup::PopupManager::GetInstance().GetPopupCamera();
    const auto mainCamera = Engine::Camera::GetMain();
    const bool isInPopup = GetObject().GetLayer() == popupCamera->GetObject().GetLayer();
    if (isInPopup || !mainCamera) return position;
    return popupCamera->ScreenToWorld(mainCamera->WorldToScreen(position));
}

// Returns true for the fallback counter (`goods` is empty), because it shows no number that the player could miss.
bool GoodsCounter::IsSeen() const {
    if (goods.empty()) return true;
    const float height = Popup::PopupManager::GetInstance().GetPopupCamera()->WorldToViewport(GetPlace()).y;
    return height > 0 && height < 1;
}

void GoodsCounter::Pulse() {
    const auto pulse = Commands::Sequence(Commands::ScaleTo(*this, 1.3f, 0.08), Commands::ScaleTo(*this, 1, 0.25));
    StopAllRoutines();
    Commands::RunOn(pulse, *this);
}

}  // namespace Corvex
