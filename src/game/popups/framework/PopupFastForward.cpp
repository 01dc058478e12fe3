#include "game/popups/framework/PopupFastForward.h"

#include "game/popups/framework/PopupManager.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Zuzivaz {

CommandLibrary::Token OfferFastForward(const PopupBase& popup) {
    return FastForward::Offer([self = Engine::Handle(&popup)] {
        const auto& popups = Popup::PopupManager::GetInstance();
        return self && popups.GetCurrentPopup().Get() == self.Get() && !popups.GetShowSpinner();
    });
}

}  // namespace Corvex::Zuzivaz
