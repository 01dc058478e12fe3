#include "game/tournaments/mini/views/MiniTournamentButton.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/tournaments/mini/popups/MiniTournamentPopups.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(MiniTournamentButton)

namespace {

MiniTournamentSetting& GetRace() { return MiniTournamentManager::GetSetting(); }

}  // namespace

void MiniTournamentButton::Describe(Engine::Fields& fields) {
    EventButton::Describe(fields);
    LIST_FIELDS(fields, arrowUp, arrowDown);
}

EventSetting& MiniTournamentButton::GetSetting() const { return GetRace(); }
bool MiniTournamentButton::IsAvailable() const {
    return GetRace().IsActive() && GetRace().GetHasSeenIntro() && !GetRace().GetHasSeenEventCompleted();
}
int MiniTournamentButton::TakeNewRewardCount(const ProgressStruct&) const {
    return IsAvailable() && GetRace().GetHasNewsForMap() && !GetRace().GetOptOut();
}

// This button on the map opens the regatta, a race against other boats. It also shows whether the player is in the lead.
void MiniTournamentButton::OnCreate() {
    EventButton::OnCreate();
    GetRace().raceChanged.Add(this, &MiniTournamentButton::UpdateUI);
    // The regatta needs an internet connection. So the button changes when the connection is lost or comes back.
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    network->networkReachabilityChanged.Add(*this, [this](auto&) { UpdateUI(); });
}

// Shows an arrow that tells whether the player is ahead of all other boats.
void MiniTournamentButton::UpdateUI() {
    EventButton::UpdateUI();
    int best = 0;
    for (const Bot& bot : DataFramework::Get<MiniTournamentManager>()->GetCurrentStageBots()) {
        best = std::max(best, bot.GetCurrentBotWinStreak());
    }
    const int own = GetRace().GetPlayerCurrentStreak();
    const bool isRacing = !GetRace().GetOptOut() && (best > 0 || own > 0);   // no arrow before the first win
    arrowUp->SetActive(isRacing && own > best);
    arrowDown->SetActive(isRacing && own <= best);
}

void MiniTournamentButton::OnUpdate() {
    EventButton::OnUpdate();
    // Update the arrow regularly, because the computer-controlled boats also move while the player is on the map.
    if (IsAvailable() && Engine::Clock::GetFrame() % 60 == 0) UpdateUI();
}

// Shows the current race of the regatta. If the player has declined to race before, asks them again.
void MiniTournamentButton::OnPressed() {
    const bool hasDeclinedToRace = GetRace().GetOptOut();
    if (!hasDeclinedToRace) {
        Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::MiniTournamentEventPU>();
        return;
    }
    GetRace().SetOptOut(false);
    GetRace().SetHasSeenIntro(false);   // lets the next call open the introduction again, which asks the player to take part
    const auto manager = DataFramework::Get<MiniTournamentManager>();
    Commands::RunOn(manager->ShowMiniTournamentProgress(), *manager);
}

// Ends the event. The map shows the end as soon as the player isn't busy. An open popup with the race closes by itself.
void MiniTournamentButton::OnTimeOver() {
    if (GetRace().TryValidate()) return;   // the event goes on
    UpdateUI();
    if (const auto& map = Popup::PopupManager::GetInstance().GetLevelMap()) map->TryShowEvents(/*force=*/true);
}

}  // namespace Corvex
