#include "game/store/lives/InterfaceHearts.h"

#include <algorithm>
#include <chrono>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/rewards/AddedLabel.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Extension::TimeSpan;

REGISTER_COMPONENT(InterfaceHearts)

namespace {

TimeSpan GetTimeSpan(double seconds) {
    return std::chrono::duration_cast<TimeSpan>(std::chrono::duration<double>(seconds));
}

// The player has just got some time with unlimited lives. Returns the text that shows this time beside the counter for lives. There
// is only room for one unit, so 150 minutes are "+2h", and 30 hours are "+1d".
std::string GetAddedTime(int seconds) {
    using Units = TimeHelper::TimeUnits;
    Units unit = Units::None;   // then GenerateTimeString() chooses the largest unit that fits
    const int minutes = seconds / 60, minutesAfterFullHour = minutes % 60;
    // Under two hours, minutes are more exact: 90 minutes are "+90m" instead of "+1h". But 61 minutes are still "+1h".
    if (minutes < 2 * 60 && minutesAfterFullHour > 1) unit = Units::Minutes;
    return TimeHelper::GenerateTimeString("+", std::chrono::seconds(seconds), "", /*useFullWords=*/false, /*addOne=*/false, unit);
}

}  // namespace

void InterfaceHearts::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, heartsAmountTextField, heartsNextInTextField, addedTimeText, heartButton);
}

void InterfaceHearts::OnCreate() {
    heartButton->tag = UI::ButtonTag::MenuBar;
    heartButton->clicked.Add(*this, [] { heartsTapped(); });
    if (addedTimeText) baseAddedPos = addedTimeText->GetTransform().GetLocalPosition();
}

// Shows the player's lives without those that are still on hold, for example because they are flying to the counter. When some of
// them have arrived, also shows how many were added.
void InterfaceHearts::OnUpdate() {
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    const int livesOnHold = GetOnHold(GoodType::Heart), minutesOnHold = GetOnHold(GoodType::UnlimitedHeart);
    if (livesOnHold < lastLivesOnHold) ActivateAddedText(lastLivesOnHold - livesOnHold, /*isTime=*/false);
    if (minutesOnHold < lastMinutesOnHold) ActivateAddedText((lastMinutesOnHold - minutesOnHold) * 60, /*isTime=*/true);
    lastLivesOnHold = livesOnHold;
    lastMinutesOnHold = minutesOnHold;

    const double unlimitedSeconds = consumables.GetUnlimitedHeartsSecondsLeft() - minutesOnHold * 60.0;
    if (unlimitedSeconds > 0) {
        const TimeSpan timeLeft = GetTimeSpan(unlimitedSeconds);
        Show("∞", TimeHelper::GenerateTimeString("", timeLeft, "", /*useFullWords=*/false, /*addOne=*/true));
    } else if (consumables.HasMaxHearts() && livesOnHold == 0) {
        Show(fmt::format("{}", consumables.GetHearts()), Translate("interface_heartsFull"));
    } else {
        const int nextLifeIn = static_cast<int>(std::max(consumables.GetNextHeartInSeconds(), 0.0));
        Show(fmt::format("{}", std::max(consumables.GetHearts() - livesOnHold, 0)),
             // There is no countdown if the player has all lives, even while some of them are still flying to the counter.
             consumables.HasMaxHearts() ? "" : fmt::format("{:02}:{:02}", nextLifeIn / 60, nextLifeIn % 60));
    }
}

int InterfaceHearts::GetOnHold(GoodType type) {
    return GetPlayer().GetConsumables().GetHiddenAmount(type) + onHold[type].GetCount();
}

void InterfaceHearts::Show(const std::string& amount, const std::string& nextIn) {
    if (heartsAmountTextField->GetText() != amount) heartsAmountTextField->SetText(amount);
    if (heartsNextInTextField->GetText() != nextIn) heartsNextInTextField->SetText(nextIn);
}

void InterfaceHearts::OnDisable() {
    if (addedTimeText) addedTimeText->SetAlpha(0);
    lastLivesOnHold = lastMinutesOnHold = 0;   // lives that arrive while the counter is hidden aren't news when it appears again
}

// Shows for a moment what the player has just got: a number of lives, or (`isTime`) a number of seconds with unlimited lives.
void InterfaceHearts::ActivateAddedText(int amount, bool isTime) {
    if (!addedTimeText) return;
    addedTimeText->SetText(isTime ? GetAddedTime(amount) : fmt::format("+{}", amount));
    addedTextRoutine.Stop();
    addedTextRoutine = Commands::RunOn(ShowAddedLabel(addedTimeText, baseAddedPos), *this);
}

}  // namespace Corvex::Zuzivaz
