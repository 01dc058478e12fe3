#include "game/popups/framework/PopupFastForward.h"

#include "game/popups/framework/PopupManager.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Zuzivaz {

// Lets taps speed up the popup's animation while the token is held, and nothing covers the popup.
CommandLibrary::Token OfferFastForward(const PopupBase& popup) {
    return FastForward::Offer([self = Engine::Handle(&popup)] {
        const auto& popups = Popup::PopupManager::GetInstance();
        const bool isOnTop = self && popups.GetCurrentPopup().Get() == self.Get();
        return isOnTop && !popups.GetShowSpinner();
    });
}

}  // namespace Corvex::Zuzivaz
