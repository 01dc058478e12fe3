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

// The ticket at the side of the map opens the next gate on the road when the player has collected enough souvenirs. A tap on a gate
// has the same effect as a tap on the ticket.
void InterfaceTicketUi::OnCreate() {
    instance = this;
    MapWidget::OnCreate();
    usualPlace = ticket->GetTransform().GetLocalPosition();   // the ticket returns here after it has flown to a gate
    levelMap->levelMapReady.Add(*this, [this] {               // called for each city, because each has its own gates
        for (const auto& gate : levelMap->GetGates()) gate->tapped.Add(this, &InterfaceTicketUi::OnButtonPressed);
    });
}

// Shows the ticket for the next gate on the road. The player can open the gate when they have won the last level before it, and
// have collected all souvenirs for the ticket.
void InterfaceTicketUi::Refresh() {
    if (!IsMapReady()) return;
    WorldSetting& world = levelMap->GetWorldSetting();
    const auto* city = levelMap->IsCurrentWorld() ? world.GetCity() : nullptr;
    currentTicketIndex = city ? world.GetCollection().GetCurrentGateIndex(*city) : -1;
    const bool hasTicket = currentTicketIndex != -1;   // false if this city has no more closed gates
    ticketComplete = isTicketOpenable = false;
    SetShown(hasTicket || ticketAnimationInProgress);   // the last ticket stays visible until it has reached its gate
    if (!hasTicket) return ShowOpenable(false);

    const int levelBeforeGate = city->GetLevelIndexForGate(currentTicketIndex);
    const bool isLevelUnlocked = levelBeforeGate == GetPlayer().GetProgress().GetMaxLevel();
    const bool isGateReached = isLevelUnlocked && world.GetLevels()[levelBeforeGate].GetMaxScore() >= 1;   // the level was won
    ticketComplete = world.GetCollection().GateClaimable(*city, currentTicketIndex);
    isTicketOpenable = ticketComplete && isGateReached;
    // The previous ticket is still flying to its gate. When it arrives, LandTicket() calls this function again to show the next
    // one.
    if (ticketAnimationInProgress) return ShowOpenable(false);

    const auto spriteIndex = std::min<std::size_t>(currentTicketIndex, ticketSprites.size() - 1);
    ticket->SetSprite(ticketSprites.at(spriteIndex));
    const int flyingSouvenirs = rewardsOnTheWay.GetCount();   // new ones, which aren't counted before they have arrived here
    ShowOpenable(isTicketOpenable && flyingSouvenirs == 0);
    checkmark->SetActive(ticketComplete && !isTicketOpenable);   // all souvenirs are there, but levels are still to be won
    const bool mustWinMoreLevels = MustWinMoreLevels();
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
