#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Appears when the player reaches the dog on the level map. Afterwards the dog's gift opens.
class PopupDog : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::CatchTheDog; }
};

}  // namespace Corvex::Zuzivaz
