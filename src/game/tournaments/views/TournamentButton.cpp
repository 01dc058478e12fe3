#include "game/tournaments/views/TournamentButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/TournamentAssets.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/popups/PopupLeaderboard.h"

namespace Corvex {

using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;
using Engine::Clock;

REGISTER_COMPONENT(TournamentButton)

namespace {

LeaderboardBehaviour& GetTournaments() { return *DataFramework::Get<LeaderboardBehaviour>(); }

}  // namespace

void TournamentButton::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    LIST_FIELDS(fields, buttonText, picture, passedImage);
}

void TournamentButton::OnCreate() {
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(this, &TournamentButton::OnPressed);
    TournamentHandler::stateChanged.Add(this, &TournamentButton::OnTournamentChanged);
    Refresh(GetTournaments().GetSuitableTournament(SharedLeagueTypes::UserLeagues));
}

// Ignores the argument, because the tournament that has changed may not be the tournament that the button shows.
void TournamentButton::OnTournamentChanged(TournamentHandler&) {
    Refresh(GetTournaments().GetSuitableTournament(SharedLeagueTypes::UserLeagues));
}

// Shows the button of a tournament on the map, with the remaining time. Hides it while there is no tournament for the player.
void TournamentButton::Refresh(const TournamentHandler& tournament) {
    queue = CommandQueue();   // stops the last countdown
    GetObject().SetActive(tournament.HasMinRequirements());
    if (!tournament.HasMinRequirements()) return;
    picture->SetSprite(TournamentIcons::GetIconSet(tournament.GetTournamentType()).icon);
    passedImage->SetFillAmount(1);
    buttonText->SetText(Translate("generic_ended"));
    if (!tournament.IsRunning()) return;
    // LeaderboardBehaviour never removes a tournament, so the reference stays valid.
    const auto countDown = Commands::Do([this, &tournament] { CountDown(tournament); });
    queue.Enqueue(Commands::RepeatForever(countDown, Commands::WaitForSeconds(1)));
}

// Shows the remaining time, and which part of the tournament is over. Called every second. Reads the dates each time, because they
// change if the player travels to another time zone.
void TournamentButton::CountDown(const TournamentHandler& tournament) {
    const auto left = tournament.GetEndDate() - Clock::GetUtc();
    if (left < std::chrono::seconds(1)) {
        passedImage->SetFillAmount(1);
        return buttonText->SetText(Translate("generic_ended"));
    }
    using Seconds = std::chrono::duration<float>;
    passedImage->SetFillAmount(1 - Seconds(left) / Seconds(tournament.GetEndDate() - tournament.GetStartDate()));
    // `addOne` rounds up: if 4 hours and 20 minutes are left, the text is "5h".
    buttonText->SetText(TimeHelper::GenerateTimeString("", left, "", /*useFullWords=*/false, /*addOne=*/true));
}

void TournamentButton::OnUpdate() { queue.Update(Clock::GetDelta()); }

int TournamentButton::TakeNewRewardCount(const ProgressStruct& progress) const {
    return progress.HasBlueStarProgress() && !progress.isEOCLevel ? progress.starCountNew - progress.blueStarCountOld : 0;
}

void TournamentButton::OnPressed() { Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupLeaderboard>(); }

}  // namespace Corvex
