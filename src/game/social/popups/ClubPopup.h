#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// What the popups around clubs have in common.
class ClubPopup : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Clubs; }
    bool GetActivateAllButtonsOnOpen() const override { return false; }
    float GetBgAlpha() const override { return 0.6f; }
};

}  // namespace Corvex::Zuzivaz
