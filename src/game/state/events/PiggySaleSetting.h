#pragma once

#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// An event during which players who buy the piggy bank get more gold than it contains.
class PiggySaleSetting : public EventSettingOf<PiggySale> {
public:
    explicit PiggySaleSetting(UserProgress& progress) : EventSettingOf(progress, "piggySale") {}

    const PiggySale* GetCurrentSale();                  // null if there is no sale, or if the player can't see it yet
    static bool CanShowPopup(const PiggySale* sale);
    std::string GetTimeLeft();                          // for example "5h"
};

}  // namespace Corvex
