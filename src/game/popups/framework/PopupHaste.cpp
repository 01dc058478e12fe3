#include "game/popups/framework/PopupHaste.h"

#include "game/popups/framework/PopupManager.h"
#include "game/widgets/input/Haste.h"

namespace Corvex::Zuzivaz {

CommandLibrary::Token OfferHaste(const PopupBase& popup) {
    return Haste::Offer([self = Engine::Handle(&popup)] {
        const auto& popups = Popup::PopupManager::GetInstance();
        return self && popups.GetCurrentPopup().Get() == self.Get() && !popups.GetShowSpinner();
    });
}

}  // namespace Corvex::Zuzivaz
