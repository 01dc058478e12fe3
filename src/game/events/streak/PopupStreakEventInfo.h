#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Announces the streak event, once.
class PopupStreakEventIntro : public PopupBase {
protected:
    void UpdatePopup(const PopupData& newData) override;
};

// Tells how it goes.
class PopupStreakEventInfo : public PopupBase {};

}  // namespace Corvex::Zuzivaz
