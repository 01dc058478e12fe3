#include "game/maps/hud/InterfaceQuickStartButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/EOCTournament.h"

namespace Corvex {

using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceQuickStartButton)

void InterfaceQuickStartButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, button, playButtonText, levelTypeText, masterLevelText, normalButtonImage, hardButtonImage, lockImage,
                eocTournamentStatus);
}

void InterfaceQuickStartButton::OnCreate() {
    Assertions::Assert::IsTrue(normalButtonImage && hardButtonImage, "normalButtonImage != null && hardButtonImage != null");
    button->clicked.Add(this, &InterfaceQuickStartButton::ShowPlayPopup);
}

void InterfaceQuickStartButton::OnUpdate() {
    const double delta = Engine::Clock::GetDelta();
    countdown.Update(delta);
    scaling.Update(delta);
}

// Hides the large button that starts the next level. With `animate`, the button shrinks first.
void InterfaceQuickStartButton::Hide(bool animate) {
    // `isShown` is an optional bool. Before the first call, it has no value, and the button must be hidden.
    const bool isAlreadyHidden = isShown.has_value() && !*isShown;
    if (isAlreadyHidden) return;
    isShown = false;
    scaling = CommandQueue();   // stops the animation of Show()
    if (animate) {
        scaling.Enqueue(Commands::ScaleTo(GetTransform(), 0, 0.1, Ease::OutSin()), Commands::SetActive(GetObject(), false));
    } else {
        GetObject().SetActive(false);
    }
}

// Shows the large button that starts the next level.
void InterfaceQuickStartButton::Show() {
    if (IsShown()) return;
    isShown = true;
    GetObject().SetActive(true);
    GetTransform().SetLocalScale(Engine::Vector3(0));
    scaling = CommandQueue();
    scaling.Enqueue(Commands::ScaleTo(GetTransform(), 1, 0.1, Ease::OutBounce()));
}

// Shows the large button that starts the player's next level. `look` describes the level. The maps of all cities share one such
// button. Another one is at the Lantern Festival, where players go on after the last city.
void InterfaceQuickStartButton::UpdateButton(const Look& look) {
    levelIndex = look.levelIndex;   // the level that a tap starts
    Show();
    const bool canHaveLock = !look.isAtFestival && lockImage;   // the road has gates, but the festival has none
    if (canHaveLock) lockImage->SetActive(GetPlayer().GetProgress().IsClosedGateReached());
    button->SetButtonEnabledSprite(look.isMarkedHard ? hardButtonImage : normalButtonImage);
    playButtonText->SetFont(look.isMarkedHard ? "VioletButton" : "GreenButton");
    playButtonText->SetText(GetLevelText(look));
    levelTypeText->GetObject().SetActive(look.isMarkedHard);
    levelTypeText->SetText(Translate("quick_play_button_level_hard"));
    masterLevelText->GetObject().SetActive(look.isMasterLevel);   // players know the festival's levels as master levels
    masterLevelText->SetText(Translate("eoc_quick_play_button_level"));

    const bool hasCountdown = look.isAtFestival && !look.isTournamentEnded;
    ShowCountdown(hasCountdown);
}

// The button at the Lantern Festival has a text that counts down the time until there is a new city or tournament. Shows or hides
// this text.
void InterfaceQuickStartButton::ShowCountdown(bool hasCountdown) {
    countdown = CommandQueue();         // stops the previous countdown
    if (!eocTournamentStatus) return;   // this isn't the festival's button
    eocTournamentStatus->SetEnabled(hasCountdown);
    eocTournamentStatus->SetText("");
    if (!hasCountdown) return;
    countdown.Enqueue(Commands::RepeatForever(Commands::Do([this] { eocTournamentStatus->SetText(GetCountdown()); }),
                                              Commands::WaitForSeconds(1)));
}

std::string InterfaceQuickStartButton::GetLevelText(const Look& look) const {
    if (look.isAtFestival && look.isTournamentEnded) return Translate("pu_tournamentEnd_header");
    if (look.isAtFestival && !look.isLevelLoaded) return Translate("generic_server_unreachable");
    return Translate("quick_play_button_level", look.levelNumber);
}

// After the last city, players go on at the Lantern Festival until a new city is released. Returns a text that says how long that
// takes, for example "Next city in 5h". If no city is planned, the text says when the festival's next weekly tournament starts.
std::string InterfaceQuickStartButton::GetCountdown() const {
    // The weekly tournament has ended, and the player hasn't entered the next one yet. The button says so, and needs no countdown.
    const bool isLastWeeksRankingShown = !Zuzivaz::EOCTournament::IsCurrent();
    if (isLastWeeksRankingShown) return {};
    const auto* nextCity = GetConfiguration().GetFirstUnreleasedCity();
    const std::chrono::milliseconds timeLeft =
        nextCity ? std::chrono::milliseconds(nextCity->releaseTimestamp - Engine::Clock::GetUnixMilliseconds())
                 : DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserEOC).GetRemainingTimeSpan();
    if (timeLeft < std::chrono::milliseconds(0)) return {};
    const std::string roundedTime =   // with `addOne`, 4 hours and 20 minutes become "5h"
        TimeHelper::GenerateTimeString(/*preLabel=*/"", timeLeft, /*postLabel=*/"", /*useFullWords=*/false, /*addOne=*/true);
    return Translate(nextCity ? "eoc_next_city_status" : "eoc_next_tournament_status", roundedTime);
}

}  // namespace Corvex
