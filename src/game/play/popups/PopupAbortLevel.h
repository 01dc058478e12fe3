#pragma once

#include "game/play/popups/LosingContent.h"
#include "game/popups/messages/PopupYesNo.h"

namespace Corvex::Zuzivaz {

class LosingContentArea;
class LostHeart;

struct AbortLevelPUData : YesNoData, LosingContent {
    AbortLevelPUData() { isLoss = true; }

    bool lostStormBoost = false;
};

// Asks whether the player really wants to leave the level, and shows what they would lose.
class PopupAbortLevel : public PopupYesNo {
public:
    PopupAbortLevel() { hidesPopupsBelow = true; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<LosingContentArea> losingContentArea;
    Engine::Handle<LostHeart> heart;
};

}  // namespace Corvex::Zuzivaz
