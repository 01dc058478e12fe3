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
    AUTHORED(fields, button, playButtonText, levelTypeText, masterLevelText, normalButtonImage, hardButtonImage, lockImage,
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

// Hides the large button that starts the next level.
void InterfaceQuickStartButton::Hide(bool animate) {
    const bool isHidden = isShown == false;   // not `!isShown`, because `isShown` is empty before the first call
    if (isHidden) return;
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

// Shows the large button, and which level it starts. There are two such buttons: on the maps of cities, a lock appears if a gate
// before the level is closed. The button at the Lantern Festival has a countdown instead, until the player's tournament ends.
void InterfaceQuickStartButton::UpdateButton(const Look& look) {
    levelIndex = look.levelIndex;
    Show();
    if (!look.isAtFestival && lockImage) lockImage->SetActive(GetPlayer().GetProgress().IsClosedGateReached());
    button->SetButtonEnabledSprite(look.isMarkedHard ? hardButtonImage : normalButtonImage);
    playButtonText->SetFont(look.isMarkedHard ? "VioletButton" : "GreenButton");
    playButtonText->SetText(GetLevelText(look));
    levelTypeText->GetObject().SetActive(look.isMarkedHard);
    levelTypeText->SetText(Translate("quick_play_button_level_hard"));
    masterLevelText->GetObject().SetActive(look.isMasterLevel);
    masterLevelText->SetText(Translate("eoc_quick_play_button_level"));

    countdown = CommandQueue();   // stops the previous countdown
    if (!eocTournamentStatus) return;   // only the festival's button has this text
    const bool hasCountdown = look.isAtFestival && !look.isTournamentEnded;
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

// The Lantern Festival is open until a new city is released. Returns a text that says how long that takes. If no release is
// planned, the text says when the next weekly tournament starts. Times are rounded up: 4 hours and 20 minutes become "5h".
std::string InterfaceQuickStartButton::GetCountdown() const {
    if (!Zuzivaz::EOCTournament::IsCurrent()) return {};
    const auto* nextCity = GetConfiguration().GetFirstUnreleasedCity();
    const std::chrono::milliseconds left =
        nextCity ? std::chrono::milliseconds(nextCity->releaseTimestamp - Engine::Clock::GetUnixMilliseconds())
                 : DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserEOC).GetRemainingTimeSpan();
    if (left < std::chrono::milliseconds(0)) return {};
    const std::string time =
        TimeHelper::GenerateTimeString(/*preLabel=*/"", left, /*postLabel=*/"", /*useFullWords=*/false, /*addOne=*/true);
    return Translate(nextCity ? "eoc_next_city_status" : "eoc_next_tournament_status", time);
}

}  // namespace Corvex
