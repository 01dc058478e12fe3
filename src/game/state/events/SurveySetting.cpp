#include "game/state/events/SurveySetting.h"

#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/LocalNow.h"

namespace Corvex {

namespace {

std::int64_t GetLocalMilliseconds() { return Extension::DateTimeExtension::ToUnixMS(Extension::GetLocalNow()); }

using Hours = std::chrono::duration<double, std::ratio<3600>>;
Hours GetPause(const Survey& survey) { return Hours(survey.nextCoolDown); }

}  // namespace

SurveySetting::SurveySetting(UserProgress& progress)
    : EventSettingOf(progress, "survey") {
    AddSyncedSettings(nextSurveyAt, totalShowsAmount);
}

void SurveySetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    nextSurveyAt.SetValue(GetLocalMilliseconds());
    EventSetting::Activate(event, placement, reason);
}

// Returns true if the game may ask the player to take a survey now. After each survey, there is a pause. The game also asks only
// once in a session.
bool SurveySetting::IsDue() const {
    const Survey* survey = IsAssigned() && !showedOnThisSession ? GetCurrentConfig() : nullptr;
    if (!survey || totalShowsAmount.GetValue() >= survey->maxPopup) return false;
    const auto pauseEnd = Extension::Int64Extension::ToValidDateTime(nextSurveyAt.GetValue(), /*asLocal=*/true);
    if (!pauseEnd) return true;
    // Deadline also counts the pause as over if more time than its whole length seems to be left, because then the device's clock
    // was wrong when the pause began.
    return Deadline(*pauseEnd, /*maxDuration=*/GetPause(*survey)).HasPassed();
}

// Called when the player was asked to take a survey. Starts the pause before the next survey.
void SurveySetting::CountAsked() {
    const Survey* survey = GetCurrentConfig();
    showedOnThisSession = true;
    if (!survey) return;
    const auto pause = std::chrono::duration_cast<std::chrono::milliseconds>(GetPause(*survey));
    nextSurveyAt.SetValue(GetLocalMilliseconds() + pause.count());
    totalShowsAmount.SetValue(totalShowsAmount.GetValue() + 1);
}

void SurveySetting::ResetSurvey() {
    nextSurveyAt.SetValue(GetLocalMilliseconds());
    totalShowsAmount.SetValue(0);
    showedOnThisSession = false;
}

}  // namespace Corvex
