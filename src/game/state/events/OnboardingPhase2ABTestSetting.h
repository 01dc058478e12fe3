#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct OnboardingPhase2ABTestSetting : Setting<> {
    OnboardingPhase2ABTestSetting() { SetName("onboardingPhase2"); }
    void InitCurrentOnbPh2EventValue() {}
    bool GetCurrentOnbPh2Event() const { return false; }
    void Init() {}
    bool IsOnbExperimentChangedOnSync() const { return false; }
    void ResetOnSync() {}
};

}  // namespace Corvex
