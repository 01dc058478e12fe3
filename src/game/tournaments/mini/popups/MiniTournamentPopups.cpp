#include "game/tournaments/mini/popups/MiniTournamentPopups.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/audio/AudioController.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/tournaments/mini/views/MiniTournamentLeaderboard.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(MiniTournamentIntroPU)
REGISTER_COMPONENT(MiniTournamentHelpPU)
REGISTER_COMPONENT(MiniTournamentEventPU)
REGISTER_COMPONENT(MiniTournamentEndPU)
REGISTER_COMPONENT(MiniTournamentLostPU)
REGISTER_COMPONENT(MiniTournamentRaceLostPU)

namespace {

MiniTournamentSetting& GetRace() { return MiniTournamentManager::GetSetting(); }
PopupManager& GetPopups() { return PopupManager::GetInstance(); }

}  // namespace

// --- Introduction

void MiniTournamentIntroPU::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, stages, okButton);
}

void MiniTournamentIntroPU::OnCreate() {
    PopupBase::OnCreate();
    okButton->clicked.Add(this, &MiniTournamentIntroPU::ClosePopup);
}

// Asks the player to take part in the next race of the regatta. Each race is a stage of this event, and `stages` contains a picture
// for each of them.
void MiniTournamentIntroPU::UpdatePopup(const PopupData& newData) {
    if (const auto data = newData.As<MiniTournamentIntroPopupData>()) {
        for (int i = 0; i < std::ssize(stages); ++i) stages[i]->SetActive(i == data->currentStage);
    }
    AudioController::GetInstance().PlayAudio(SoundEffectType::MiniTournament_Intro);
}

void MiniTournamentIntroPU::OnCloseButton() {
    GetRace().SetOptOut(true);
    GetRace().NotifyRaceChanged();
    ClosePopup();
}

// --- Help

void MiniTournamentHelpPU::OnCreate() {
    PopupBase::OnCreate();
    hidesPopupsBelow = true;
}

// --- The race

void MiniTournamentEventPU::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, stages, bottomText, wellDonePanel, infoButton);
}

void MiniTournamentEventPU::OnCreate() {
    PopupBase::OnCreate();
    infoButton->clicked.Add(*this, [] { GetPopups().ShowPopup<MiniTournamentHelpPU>(); });
}

// Shows a race of the regatta, in which the player's boat competes with others. Usually, this is the current race. If a race has
// just ended, `newData` describes it, and the popup shows how the boats reach the finish.
void MiniTournamentEventPU::UpdatePopup(const PopupData& newData) {
    const auto endedRace = newData.As<MiniTournamentEventPUData>();
    showsCurrentRace = !endedRace;
    if (endedRace) {
        ShowStage(endedRace->currentStage, /*hasPlayerJustWon=*/endedRace->playerWin);
    } else {
        ShowStage(GetRace().GetPlayerCurrentStage(), /*hasPlayerJustWon=*/false);
    }
    wellDonePanel->SetActive(false);
    congratulation.Stop();   // still running if the popup was closed early the last time
    const bool hasWon = GetRace().GetWon();   // true after the player has won a race, until the next one
    if (hasWon) congratulation = Commands::RunOn(Congratulate(), GetPopups());
    // This sound goes on until OnDisable().
    AudioController::GetInstance().PlayAudio(SoundEffectType::MiniTournament_EventScreen, /*pitch=*/1, /*index=*/0, /*volume=*/1,
                                             /*time=*/0, /*loop=*/true);
}

// Shows the boats and the prize of one stage of the regatta. Each stage is a race, and has its own object in the popup.
// `hasPlayerJustWon` lets the player's boat cross the finish as the winner.
void MiniTournamentEventPU::ShowStage(int stageIndex, bool hasPlayerJustWon) {
    const int index = std::clamp<int>(stageIndex, 0, std::ssize(stages) - 1);
    for (const auto& stage : stages) stage->GetObject().SetActive(false);
    currentStage = stages[index];
    currentStage->hasPlayerJustWon = hasPlayerJustWon;
    currentStage->GetObject().SetActive(true);
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || index >= std::ssize(event->stageConfigs)) return;
    bottomText->SetText(Translate("pu_miniTournament_mainText", event->stageConfigs[index].numberOfWins));   // tells how to win
}

// Closes the popup when the event ends, because the map then shows the result.
void MiniTournamentEventPU::OnUpdate() {
    const bool isOver = !GetRace().IsConfigurableActive() || DataFramework::Get<EventManager>()->CanDisable(GetRace());
    if (showsCurrentRace && isOver) Close();
}

// Shows a panel with congratulations for three seconds after the player has won the race. First lets their boat reach the finish.
CommandEnumerator MiniTournamentEventPU::Congratulate() {
    const Engine::Handle<MiniTournamentEventPU> self = this;
    co_yield Commands::WaitForSeconds(5);
    if (self) co_yield Commands::Appear(self->wellDonePanel);
    co_yield Commands::WaitForSeconds(3);
    if (self) co_yield Commands::Vanish(self->wellDonePanel);
}

void MiniTournamentEventPU::ClosePopup() {
    currentStage->OnClosePopup();
    PopupBase::ClosePopup();
}

void MiniTournamentEventPU::OnDisable() {
    AudioController::GetInstance().StopAudio(SoundEffectType::MiniTournament_EventScreen);
    PopupBase::OnDisable();
}

// --- Results

void MiniTournamentEndPU::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, reward);
    fields("lostGo", textWithReward);   // templates use these names the other way round
    fields("consolationGo", textWithoutReward);
}

// Tells the player that they have lost a race of the regatta, or that this event is over. After a lost race, the player can get a
// consolation prize, which is shown, too.
void MiniTournamentEndPU::UpdatePopup(const PopupData& newData) {
    const auto data = newData.As<MiniTournamentEndPUData>();
    const std::string rewardId = data ? data->rewardId : "";
    const bool hasReward = !rewardId.empty();
    textWithoutReward->SetActive(!hasReward);
    textWithReward->SetActive(hasReward);
    reward->Show(rewardId);   // shows nothing without a prize, but removes the one from the last time
}

void MiniTournamentRaceLostPU::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, upperText);
}

void MiniTournamentRaceLostPU::UpdatePopup(const PopupData&) {
    upperText->SetText(Translate("pu_miniTournament_RaceLostHeader", GetRace().GetPlayerCurrentStreak()));
}

}  // namespace Corvex::Zuzivaz
