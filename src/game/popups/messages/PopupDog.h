#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Tells of the dog that hides in a level.
class PopupDog : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::CatchTheDog; }
};

}  // namespace Corvex::Zuzivaz
