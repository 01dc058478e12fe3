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

void GoodsCounter::Describe(Engine::Fields& fields) { AUTHORED(fields, goods); }

Engine::Handle<GoodsCounter> GoodsCounter::Find(IconType good) {
    const auto find = [](auto counts) -> Engine::Handle<GoodsCounter> {
        const auto found = std::find_if(shown.rbegin(), shown.rend(), [&](const GoodsCounter* each) {
            return counts(each->goods) && each->IsOnShownPage();
        });
        return found == shown.rend() ? nullptr : *found;
    };
    const auto own = find([=](const auto& goods) { return std::ranges::count(goods, good) > 0; });
    return own ? own : find([](const auto& goods) { return goods.empty(); });
}

bool GoodsCounter::IsAnyCounting() {
    return std::ranges::any_of(shown, [](const GoodsCounter* each) {
        const auto bar = each->GetComponentInParent<InterfaceCurrency>();
        return bar && bar->IsBehind() && each->IsOnShownPage() && each->IsSeen();
    });
}

// All pages of the menu are active and lie side by side, but only the current page is opaque.
bool GoodsCounter::IsOnShownPage() const {
    const auto group = GetComponentInParent<Engine::CanvasGroup>();
    return !group || group->alpha > 0;
}

Engine::Vector3 GoodsCounter::GetPlace() const {
    const Engine::Vector3 place = GetTransform().GetPosition();
    const auto& popups = Popup::PopupManager::GetInstance().GetPopupCamera();
    const auto main = Engine::Camera::GetMain();
    const bool isInPopup = GetObject().GetLayer() == popups->GetObject().GetLayer();
    return isInPopup || !main ? place : popups->ScreenToWorld(main->WorldToScreen(place));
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
