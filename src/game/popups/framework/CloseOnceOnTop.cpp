#include "game/popups/framework/CloseOnceOnTop.h"

#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

void CloseOnceOnTop(PopupBase& popup) {
    Popup::PopupManager::GetInstance().OnceOnTop(popup, [self = Engine::Handle(&popup)] {
        if (self) self->ClosePU();
    });
}

}  // namespace Corvex::Zuzivaz
