#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Announces the streak event, once.
class PopupStreakEventIntro : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }

protected:
    void UpdatePopup(const PopupData& newData) override;
};

// Tells how it goes.
class PopupStreakEventInfo : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }

protected:
    void UpdatePopup(const PopupData& newData) override;
};

}  // namespace Corvex::Zuzivaz
