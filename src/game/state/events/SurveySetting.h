#pragma once

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Decides when the player can be asked to take a survey. There is a pause between two surveys, and at most one survey
// per session.
class SurveySetting : public EventSettingOf<Survey> {
public:
    explicit SurveySetting(UserProgress& progress);

    bool IsDue() const;
    void CountAsked();   // call this when the player has been asked; starts the pause before the next survey
    void ResetSurvey();

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;

private:
    SettingTimestamp nextSurveyAt{"nextSurveyAt", 0};   // in local time
    Setting<int> totalShowsAmount{"totalShowsAmount", 0};
    bool showedOnThisSession = false;
};

}  // namespace Corvex
