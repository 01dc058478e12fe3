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

std::string GetAddedTime(int seconds) {
    const int minutes = seconds / 60;
    const bool isInMinutes = seconds < 2 * 3600 && minutes % 60 >= 2;
    return TimeHelper::GenerateTimeString("+", std::chrono::seconds(seconds), "", false, false,
                                          isInMinutes ? TimeHelper::TimeUnits::Minutes : TimeHelper::TimeUnits::None);
}

}  // namespace

void InterfaceHearts::Describe(Engine::Fields& fields) {
    AUTHORED(fields, heartsAmountTextField, heartsNextInTextField, addedTimeText, heartButton);
}

void InterfaceHearts::OnCreate() {
    heartButton->tag = UI::ButtonTag::MenuBar;
    heartButton->clicked.Add(*this, [] { heartsTapped(); });
    if (addedTimeText) baseAddedPos = addedTimeText->GetTransform().GetLocalPosition();
}

void InterfaceHearts::OnUpdate() {
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    const int lives = GetOnHold(GoodType::Heart), minutes = GetOnHold(GoodType::UnlimitedHeart);
    if (lives < livesOnHold) ActivateAddedText(livesOnHold - lives, false);
    if (minutes < minutesOnHold) ActivateAddedText((minutesOnHold - minutes) * 60, true);
    livesOnHold = lives;
    minutesOnHold = minutes;

    const double unlimited = consumables.GetUnlimitedHeartsSecondsLeft() - minutes * 60.0;
    if (unlimited > 0) {
        Show("∞", TimeHelper::GenerateTimeString("", GetTimeSpan(unlimited), "", false, true));
    } else if (consumables.HasMaxHearts() && lives == 0) {
        Show(fmt::format("{}", consumables.GetHearts()), Translate("interface_heartsFull"));
    } else {
        const int next = static_cast<int>(std::max(consumables.GetNextHeartInSeconds(), 0.0));
        Show(fmt::format("{}", std::max(consumables.GetHearts() - lives, 0)),
             // There is no countdown if the player has all lives, even while some of them are still flying to the counter.
             consumables.HasMaxHearts() ? "" : fmt::format("{:02}:{:02}", next / 60, next % 60));
    }
}

int InterfaceHearts::GetOnHold(GoodType type) { return GetPlayer().GetConsumables().GetGoodOnHold(type) + onHold[type].GetCount(); }

void InterfaceHearts::Show(const std::string& amount, const std::string& nextIn) {
    if (heartsAmountTextField->GetText() != amount) heartsAmountTextField->SetText(amount);
    if (heartsNextInTextField->GetText() != nextIn) heartsNextInTextField->SetText(nextIn);
}

void InterfaceHearts::OnDisable() {
    if (addedTimeText) addedTimeText->SetAlpha(0);
}

void InterfaceHearts::ActivateAddedText(int amount, bool isTime) {
    if (!addedTimeText) return;
    addedTimeText->SetText(isTime ? GetAddedTime(amount) : fmt::format("+{}", amount));
    addedTextRoutine.Stop();
    addedTextRoutine = Commands::RunOn(ShowAddedLabel(addedTimeText, baseAddedPos), *this);
}

}  // namespace Corvex::Zuzivaz
