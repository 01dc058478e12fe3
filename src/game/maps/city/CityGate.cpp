#include "game/maps/city/CityGate.h"

#include "engine/graphics/Graphic.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(CityGate)

void CityGate::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, button, ticket, tickets, ticketsButtons, avatarAnchor, openGate);
}

void CityGate::OnCreate() {
    Assert::IsTrue(!tickets.empty() && tickets.size() == ticketsButtons.size(),
                   "tickets.Length == ticketsButtons.Length");
    button->clicked.Add(this, &CityGate::OnButtonPressed);
}

void CityGate::OnDestroy() {
    if (DataFramework::IsNotNull()) {
        GetPlayer().ProgressChanged().Remove(this, &CityGate::OnProgressChanged);
    }
}

// Tells the gate where it is: in which city, and after how many other gates. Each gate of a city opens for another ticket, so it
// only shows the picture of this one.
void CityGate::Init(int newWorldIndex, int newGateIndex) {
    worldIndex = newWorldIndex;
    gateIndex = newGateIndex;
    for (int i = 0; i < static_cast<int>(tickets.size()); ++i) {
        tickets[i]->SetActive(i == gateIndex);          // in colour, for the open gate
        ticketsButtons[i]->SetActive(i == gateIndex);   // an empty place for the ticket, for the closed gate
    }
    auto& progressChanged = GetPlayer().ProgressChanged();
    progressChanged.Remove(this, &CityGate::OnProgressChanged);
    progressChanged.Add(this, &CityGate::OnProgressChanged);
    ShowWhetherOpen();
}

bool CityGate::IsClaimed() const {
    return GetPlayer().GetProgress().GetWorld(worldIndex).GetCollection().GetGateClaimed(gateIndex);
}

// Gates block the road until the player opens them with a ticket. An open gate shows its ticket, and can't be tapped.
void CityGate::ShowWhetherOpen() {
    if (mustLookClosed) return;   // the gate was opened, but the animation that shows this is still to come
    const bool isOpen = IsClaimed();
    ticket->SetActive(isOpen);
    button->SetInteractable(!isOpen);
}

// Lets the gate look closed, even if the player has already opened it, so that an animation can show how it opens. With `false`, it
// looks as it is again.
void CityGate::SetMustLookClosed(bool newMustLookClosed) {
    mustLookClosed = newMustLookClosed;
    if (mustLookClosed) ticket->SetActive(false);
    else ShowWhetherOpen();
}

// Shows how the door of the gate disappears, when the player's ticket has reached the gate. For this, the picture of the open gate
// fades in above the closed one.
CommandEnumerator CityGate::Open() {
    SetMustLookClosed(false);
    openGate->SetAlpha(0);
    co_yield Commands::AlphaTo(openGate, 1, 0.25);
}

// Called when the player taps the closed gate. Ignores the tap if the gate before this one is still closed.
void CityGate::OnButtonPressed() {
    auto& collection = GetPlayer().GetProgress().GetWorld(worldIndex).GetCollection();
    if (IsClaimed() || (gateIndex > 0 && !collection.GetGateClaimed(gateIndex - 1))) return;
    tapped();
}

}  // namespace Corvex
