#pragma once

#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A time in which whoever breaks the piggy bank gets more than was in it.
class PiggySaleSetting : public EventSettingOf<PiggySale> {
public:
    explicit PiggySaleSetting(UserProgress& progress) : EventSettingOf(progress, "piggySale") {}

    const PiggySale* GetCurrentSale();                  // while the player may know of it; else null
    static bool CanShowPopup(const PiggySale* sale);
    std::string GetTimeLeft();                          // "5h"
};

}  // namespace Corvex
