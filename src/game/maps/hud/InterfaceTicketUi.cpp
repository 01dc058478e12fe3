#include "game/maps/hud/InterfaceTicketUi.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/CityGate.h"
#include "game/menu/InterfaceSideButton.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceTicketUi)

void InterfaceTicketUi::Describe(Engine::Fields& fields) {
    MapWidget::Describe(fields);
    AUTHORED(fields, ticket, ticketSprites, openButton, checkmark, footer);
}

void InterfaceTicketUi::OnCreate() {
    instance = this;
    MapWidget::OnCreate();
    ticketPlace = ticket->GetTransform().GetLocalPosition();
    levelMap->levelMapReady.Add(*this, [this] {
        for (const auto& gate : levelMap->GetGates()) gate->ticketWanted.Add(this, &InterfaceTicketUi::OnButtonPressed);
    });
}

// A complete ticket can only be used after the player has won the last level before the gate.
void InterfaceTicketUi::Refresh() {
    if (!IsMapReady()) return;
    WorldSetting& world = levelMap->GetWorldSetting();
    const auto* city = levelMap->IsCurrentWorld() ? world.GetCity() : nullptr;
    currentTicketIndex = city ? world.GetCollection().GetCurrentGateIndex(*city) : -1;
    ticketComplete = isTicketOpenable = false;
    SetShown(currentTicketIndex != -1 || ticketAnimationInProgress);   // the last ticket stays visible while it flies
    if (currentTicketIndex == -1) return ShowOpenable(false);

    const int gateLevel = city->GetLevelIndexForGate(currentTicketIndex);
    ticketComplete = world.GetCollection().GateClaimable(*city, currentTicketIndex);
    isTicketOpenable = ticketComplete && gateLevel == GetPlayer().GetProgress().GetMaxLevel() &&
                       world.GetLevels()[gateLevel].GetMaxScore() >= 1;
    if (ticketAnimationInProgress) return ShowOpenable(false);   // the used ticket stays until it has reached its gate
    const auto look = std::min<std::size_t>(currentTicketIndex, ticketSprites.size() - 1);
    ticket->SetSprite(ticketSprites.at(look));
    ShowOpenable(isTicketOpenable && onHold.GetCount() == 0);
    checkmark->SetActive(ticketComplete && !isTicketOpenable);
    const bool needsLevels = TicketNeedsLevels();
    footer->SetText(needsLevels ? Translate("pa_map_gateLevel", GetPlayer().GetProgress().GetCurrentLevelNumber()) : "");
    GetComponent<InterfaceSideButton>()->SetFooterHeight(needsLevels ? footer->GetTransform().GetSize().y : 0);
    SetReducedSouvenireAmount(onHold.GetCount());
}

bool InterfaceTicketUi::TicketNeedsLevels() const {
    if (ticketComplete) return !isTicketOpenable;
    const auto* city = levelMap->GetWorldSetting().GetCity();
    return city && !levelMap->GetWorldSetting().SouvenirsAvailable(GetPlayer().GetProgress().GetMaxLevel(), *city);
}

void InterfaceTicketUi::ShowOpenable(bool isOpenable) {
    animator->SetBool("IsOpenable", isOpenable);
    openButton->SetActive(isOpenable);
}

void InterfaceTicketUi::UpdateValues() {
    const auto* city = levelMap->GetWorldSetting().GetCity();
    if (!city || currentTicketIndex < 0 || currentTicketIndex >= city->GetGateCount()) {
        return Logger::Log(Logger::LogCode::WrongTicketIndex, "CurrentTicketIndex is out of bounds",
                           std::to_string(currentTicketIndex));
    }
    goal = 0;
    for (const int each : city->GetCollectableIndicesForGate(currentTicketIndex)) {
        goal += city->GetRequiredAmountForCollectable(each);
    }
    amount = std::min(levelMap->GetWorldSetting().GetCollection().GetGateCollectables(*city, currentTicketIndex), goal);
}

void InterfaceTicketUi::SetReducedSouvenireAmount(int countToReduce) {
    UpdateValues();
    amount = std::max(amount - countToReduce, 0);
    ShowAmount(amount, goal);
}

void InterfaceTicketUi::LandTicket() {
    if (!std::exchange(ticketAnimationInProgress, false)) return;
    ticket->GetTransform().SetLocalPosition(ticketPlace);
    ticket->GetTransform().SetLocalScale(Engine::Vector3(1));
    Refresh();
}

void InterfaceTicketUi::AddSouvenire(CommandLibrary::Token onHold) {
    souvenirsToAdd.push_back(std::move(onHold));
    animator->SetTrigger("NewSouvenire");
}

void InterfaceTicketUi::OnButtonPressed() {
    if (!levelMap || levelMap->IsLocked()) return;
    if (!Claim()) souvenirsWanted();
}

// Opens the gate, and unlocks the levels behind it, before the animation starts.
bool InterfaceTicketUi::Claim() {
    const auto* city = levelMap->GetWorldSetting().GetCity();
    CollectionSetting& collection = levelMap->GetWorldSetting().GetCollection();
    if (!isTicketOpenable || !city || !collection.GateClaimable(*city, currentTicketIndex)) return false;
    ticketAnimationInProgress = true;
    isTicketOpenable = false;
    const ProgressStruct progress = collection.SetGateClaimed(currentTicketIndex);
    openButton->SetActive(false);
    levelMap->claimed(progress);
    GetPlayer().SyncWithServer();
    return true;
}

}  // namespace Corvex
