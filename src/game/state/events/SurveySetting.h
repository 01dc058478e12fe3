#pragma once

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// When the player may be asked what he thinks: now and then, not too often, and once each time he plays.
class SurveySetting : public EventSettingOf<Survey> {
public:
    explicit SurveySetting(UserProgress& progress);

    bool IsDue() const;
    void CountAsked();
    void ResetSurvey();

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;

private:
    SettingTimestamp nextSurveyAt{"nextSurveyAt", 0};   // by the device's clock
    Setting<int> totalShowsAmount{"totalShowsAmount", 0};
    bool showedOnThisSession = false;
};

}  // namespace Corvex
