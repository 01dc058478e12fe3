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

// Returns true if the game may now ask the player to take a survey. It asks only once in a session, and only a few times in total.
// After each time, there is a pause.
bool SurveySetting::IsDue() const {
    if (!IsAssigned() || showedOnThisSession) return false;
    const Survey* survey = GetCurrentConfig();
    if (!survey || totalShowsAmount.GetValue() >= survey->maxPopup) return false;
    const auto endOfPause = Extension::Int64Extension::ToValidDateTime(nextSurveyAt.GetValue(), /*asLocal=*/true);
    const bool isDateInvalid = !endOfPause;
    if (isDateInvalid) return true;
    // If the rest of the pause seems to be longer than the whole pause, the device's clock was wrong when the pause began. Then
    // HasPassed() also returns true.
    const auto wholePause = GetPause(*survey);
    return Deadline(*endOfPause, /*maxDuration=*/wholePause).HasPassed();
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
