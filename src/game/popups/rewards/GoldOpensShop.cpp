#include "engine/scene/ComponentTypes.h"
#include "engine/ui/Button.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Popup {

// Makes the gold counter above a popup open the shop, like the gold counter on the map.
class GoldOpensShop : public Engine::Component {
protected:
    void OnCreate() override {
        GetComponent<Engine::Button>()->clicked.Add(*this, [] {
            if (!PopupManager::IsAnimating()) DataFramework::Get<IShop>()->ShowShopPopup(PopupShopReason::Unknown, {});
        });
    }
};
REGISTER_COMPONENT(GoldOpensShop)

}  // namespace Corvex::Popup
