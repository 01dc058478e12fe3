#pragma once

#include "game/config/records/Bundle.h"
#include "game/events/pass/PopupBattlePassPreview.h"

namespace Corvex::Zuzivaz {

// Shows what is in the gift box that the player gets for reaching a goal.
class PopupMicroEventPreview : public PopupBattlePassPreview {
public:
    static void Open(const Bundle& reward);
};

}  // namespace Corvex::Zuzivaz
