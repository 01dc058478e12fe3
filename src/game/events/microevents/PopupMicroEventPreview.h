#pragma once

#include "game/config/records/Bundle.h"
#include "game/events/pass/PopupBattlePassPreview.h"

namespace Corvex::Zuzivaz {

// What is in the box that a goal gives.
class PopupMicroEventPreview : public PopupBattlePassPreview {
public:
    static void Open(const Bundle& reward);
};

}  // namespace Corvex::Zuzivaz
