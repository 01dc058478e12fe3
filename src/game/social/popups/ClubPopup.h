#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Base class of the popups about clubs.
class ClubPopup : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Clubs; }
    bool GetActivateAllButtonsOnOpen() const override { return false; }
    float GetBgAlpha() const override { return 0.6f; }
};

}  // namespace Corvex::Zuzivaz
