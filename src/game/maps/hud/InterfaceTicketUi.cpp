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
    LIST_FIELDS(fields, ticket, ticketSprites, openButton, checkmark, footer);
}

// Gates close the road on the map. To open the next gate, the player needs a ticket, which is at the side of the screen, and
// collects souvenirs for it. A tap on a gate does the same as a tap on the ticket.
void InterfaceTicketUi::OnCreate() {
    instance = this;
    MapWidget::OnCreate();
    usualPlace = ticket->GetTransform().GetLocalPosition();   // the ticket flies to the gate, and LandTicket() puts it back here
    const auto connectGates = [this] {
        for (const auto& gate : levelMap->GetGates()) gate->tapped.Add(this, &InterfaceTicketUi::OnButtonPressed);
    };
    levelMap->levelMapReady.Add(*this, connectGates);   // each city has its own gates, which are loaded together with its map
}

// Gates close the road on the map. To open the next gate, the player needs a complete ticket, which is at the side of the screen,
// and collects souvenirs for it. Updates the ticket when the player's progress has changed.
void InterfaceTicketUi::Refresh() {
    if (!IsMapReady()) return;
    FindNextGate();
    const bool hasTicket = currentTicketIndex != -1;   // false if the city has no more closed gates
    const bool isOldTicketFlying = ticketAnimationInProgress;   // to the gate that it has opened; this is called again after that
    SetShown(hasTicket || isOldTicketFlying);
    if (hasTicket && !isOldTicketFlying) {
        ShowTicket();
    } else {
        ShowOpenable(false);
    }
}

// Finds the next gate on the road that the player has to open, and whether they can open it. For that, their ticket must be
// complete, and they must have won the last level before the gate.
void InterfaceTicketUi::FindNextGate() {
    WorldSetting& world = levelMap->GetWorldSetting();
    const auto* city = levelMap->IsCurrentWorld() ? world.GetCity() : nullptr;   // only the furthest city has closed gates
    currentTicketIndex = city ? world.GetCollection().GetCurrentGateIndex(*city) : -1;
    ticketComplete = isTicketOpenable = false;
    if (currentTicketIndex == -1) return;
    const int lastLevelBeforeGate = city->GetLevelIndexForGate(currentTicketIndex);
    const bool isLastLevelUnlocked = lastLevelBeforeGate == GetPlayer().GetProgress().GetMaxLevel();
    const bool isGateReached = isLastLevelUnlocked && world.GetLevels()[lastLevelBeforeGate].GetMaxScore() >= 1;   // it was won
    ticketComplete = world.GetCollection().GateClaimable(*city, currentTicketIndex);
    isTicketOpenable = ticketComplete && isGateReached;
}

// Players collect souvenirs on a ticket, which opens the next gate on the road. Shows how many souvenirs they have, and what else
// they have to do.
void InterfaceTicketUi::ShowTicket() {
    const auto spriteIndex = std::min<std::size_t>(currentTicketIndex, ticketSprites.size() - 1);
    ticket->SetSprite(ticketSprites.at(spriteIndex));
    const int flyingSouvenirs = rewardsOnTheWay.GetCount();   // the ticket counts new souvenirs when they have arrived
    ShowOpenable(isTicketOpenable && flyingSouvenirs == 0);
    const bool isTicketWaitingForPlayer = ticketComplete && !isTicketOpenable;   // they haven't reached the gate yet
    checkmark->SetActive(isTicketWaitingForPlayer);   // says that all souvenirs are there

    const bool mustWinMoreLevels = MustWinMoreLevels();   // to reach the gate, or levels with the missing souvenirs
    const int nextLevelNumber = GetPlayer().GetProgress().GetCurrentLevelNumber();
    footer->SetText(mustWinMoreLevels ? Translate("pa_map_gateLevel", nextLevelNumber) : "");   // for example "Win level 12"
    GetComponent<InterfaceSideButton>()->SetFooterHeight(mustWinMoreLevels ? footer->GetTransform().GetSize().y : 0);
    ShowSouvenirCountWithout(flyingSouvenirs);
}

// Returns true if the player has to win more levels, either to reach the gate, or to unlock levels with the missing souvenirs.
bool InterfaceTicketUi::MustWinMoreLevels() const {
    if (ticketComplete) return !isTicketOpenable;
    const auto* city = levelMap->GetWorldSetting().GetCity();
    return city && !levelMap->GetWorldSetting().SouvenirsAvailable(GetPlayer().GetProgress().GetMaxLevel(), *city);
}

void InterfaceTicketUi::ShowOpenable(bool isOpenable) {
    animator->SetBool("IsOpenable", isOpenable);
    openButton->SetActive(isOpenable);
}

// The ticket for the next gate requires souvenirs. Counts how many it takes altogether, and how many of them the player has.
void InterfaceTicketUi::UpdateValues() {
    const auto* city = levelMap->GetWorldSetting().GetCity();
    if (!city || currentTicketIndex < 0 || currentTicketIndex >= city->GetGateCount()) {
        return Logger::Log(Logger::LogCode::WrongTicketIndex, "CurrentTicketIndex is out of bounds",
                           std::to_string(currentTicketIndex));
    }
    goal = 0;
    for (const int souvenir : city->GetCollectableIndicesForGate(currentTicketIndex)) {
        goal += city->GetRequiredAmountForCollectable(souvenir);
    }
    amount = std::min(levelMap->GetWorldSetting().GetCollection().GetGateCollectables(*city, currentTicketIndex), goal);
}

void InterfaceTicketUi::ShowSouvenirCountWithout(int souvenirsOnTheWay) {
    UpdateValues();
    amount = std::max(amount - souvenirsOnTheWay, 0);
    ShowAmount(amount, goal);
}

// When the player opens a gate, the ticket flies there. Ends this animation, and puts the ticket back to its usual place, where it
// now belongs to the next gate.
void InterfaceTicketUi::LandTicket() {
    if (!ticketAnimationInProgress) return;
    ticketAnimationInProgress = false;
    ticket->GetTransform().SetLocalPosition(usualPlace);
    ticket->GetTransform().SetLocalScale(Engine::Vector3(1));
    Refresh();
}

// Called when a new souvenir arrives at the ticket. The ticket counts the souvenir when its token is destroyed, and keeps the token
// until the animation calls OnArrival().
void InterfaceTicketUi::AddSouvenir(CommandLibrary::Token tokenOfSouvenir) {
    souvenirsToAdd.push_back(std::move(tokenOfSouvenir));
    animator->SetTrigger("NewSouvenire");
}

// Opens the next gate if the ticket can be used. Otherwise shows where to find the missing souvenirs.
void InterfaceTicketUi::OnButtonPressed() {
    if (!levelMap || levelMap->IsLocked()) return;
    if (!Claim()) souvenirsWanted();
}

// Uses the ticket to open the next gate on the road, and unlocks the levels behind it. All this is saved before the animation
// starts. Returns false if the ticket can't be used yet.
bool InterfaceTicketUi::Claim() {
    const auto* city = levelMap->GetWorldSetting().GetCity();
    CollectionSetting& collection = levelMap->GetWorldSetting().GetCollection();
    if (!isTicketOpenable || !city || !collection.GateClaimable(*city, currentTicketIndex)) return false;
    ticketAnimationInProgress = true;
    isTicketOpenable = false;
    const ProgressStruct progress = collection.SetGateClaimed(currentTicketIndex);
    openButton->SetActive(false);
    levelMap->landmarkOrGateClaimed(progress);
    GetPlayer().SyncWithServer();
    return true;
}

}  // namespace Corvex
