#pragma once

#include "game/play/popups/LosingContent.h"
#include "game/popups/messages/PopupYesNo.h"

namespace Corvex::Zuzivaz {

struct AbortLevelPUData : YesNoData, LosingContent {
    bool lostStormBoost = false;
};

// Asks whether the player really wants to leave the level.
class PopupAbortLevel : public PopupYesNo {
public:
    PopupAbortLevel() { hidesPreviousPus = true; }
};

}  // namespace Corvex::Zuzivaz
