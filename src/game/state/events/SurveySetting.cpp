#include "game/state/events/SurveySetting.h"

#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/LocalNow.h"

namespace Corvex {

namespace {

std::int64_t GetLocalMilliseconds() { return Extension::DateTimeExtension::ToUnixMS(Extension::GetLocalNow()); }

}  // namespace

SurveySetting::SurveySetting(UserProgress& progress)
    : EventSettingOf(progress, "survey") {
    AddSyncedSettings(nextSurveyAt, totalShowsAmount);
}

void SurveySetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    nextSurveyAt.SetValue(GetLocalMilliseconds());
    EventSetting::Activate(event, placement, reason);
}

bool SurveySetting::TryToAsk() {
    const Survey* survey = IsAssigned() && !showedOnThisSession ? GetCurrentConfig() : nullptr;
    if (!survey || totalShowsAmount.GetValue() >= survey->maxPopup) return false;
    const std::chrono::duration<double, std::ratio<3600>> wait(survey->nextCoolDown);
    const auto next = Extension::Int64Extension::ToValidDateTime(nextSurveyAt.GetValue(), true);
    if (next && !Deadline(*next, wait).HasPassed()) return false;
    showedOnThisSession = true;
    nextSurveyAt.SetValue(GetLocalMilliseconds() + std::chrono::duration_cast<std::chrono::milliseconds>(wait).count());
    totalShowsAmount.SetValue(totalShowsAmount.GetValue() + 1);
    return true;
}

void SurveySetting::ResetSurvey() {
    nextSurveyAt.SetValue(GetLocalMilliseconds());
    totalShowsAmount.SetValue(0);
    showedOnThisSession = false;
}

}  // namespace Corvex
