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
#include "game/popups/rewards/GoodsFlight.h"
#include "game/state/storage/UserDataBehaviour.h"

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
    LeaveOutExpected();
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    if (consumables.GetUnlimitedHeartsActive() && unlimitedForSecondsForceShown != 0) {
        const bool isForced = unlimitedForSecondsForceShown > 0;
        const double seconds = isForced ? unlimitedForSecondsForceShown : consumables.GetUnlimitedHeartsSecondsLeft();
        Show("∞", TimeHelper::GenerateTimeString("", GetTimeSpan(seconds), "", false, true));
    } else if (consumables.HasMaxHearts() && heartForceShown < 0) {
        Show(fmt::format("{}", consumables.GetHearts()), Translate("interface_heartsFull"));
    } else {
        const int next = static_cast<int>(std::max(consumables.GetNextHeartInSeconds(), 0.0));
        Show(fmt::format("{}", heartForceShown < 0 ? consumables.GetHearts() : heartForceShown),
             consumables.HasMaxHearts() ? "" : fmt::format("{:02}:{:02}", next / 60, next % 60));   // the rest is on its way
    }
}

void InterfaceHearts::LeaveOutExpected() {
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    const int lives = GoodsFlight::CountExpected(GoodType::Heart);
    const int minutes = GoodsFlight::CountExpected(GoodType::UnlimitedHeart);
    if (lives > 0) heartForceShown = std::max(consumables.GetHearts() - lives, 0);
    if (minutes > 0) unlimitedForSecondsForceShown = std::max(consumables.GetUnlimitedHeartsSecondsLeft() - minutes * 60.0, 0.0);
    if (lives < expectedLives) ActivateAddedText(expectedLives - lives, false);
    if (minutes < expectedMinutes) ActivateAddedText((expectedMinutes - minutes) * 60, true);
    expectedLives = lives;
    expectedMinutes = minutes;
}

void InterfaceHearts::Show(const std::string& amount, const std::string& nextIn) {
    if (heartsAmountTextField->GetText() != amount) heartsAmountTextField->SetText(amount);
    if (heartsNextInTextField->GetText() != nextIn) heartsNextInTextField->SetText(nextIn);
}

void InterfaceHearts::OnDisable() {
    heartForceShown = -1;
    unlimitedForSecondsForceShown = -1;
    if (addedTimeText) addedTimeText->SetAlpha(0);
}

void InterfaceHearts::ActivateAddedText(int amount, bool isTime) {
    if (isTime) unlimitedForSecondsForceShown = -1;
    else heartForceShown = -1;
    if (!addedTimeText) return;
    addedTimeText->SetText(isTime ? GetAddedTime(amount) : fmt::format("+{}", amount));
    addedTextRoutine.Stop();
    addedTextRoutine = Commands::RunOn(ShowAddedLabel(addedTimeText, baseAddedPos), *this);
}

}  // namespace Corvex::Zuzivaz
