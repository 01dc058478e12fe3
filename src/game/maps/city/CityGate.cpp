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
using CommandLibrary::Commands;

REGISTER_COMPONENT(CityGate)

void CityGate::Describe(Engine::Fields& fields) {
    AUTHORED(fields, button, ticket, tickets, ticketsButtons, avatarAnchor, openGate);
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

void CityGate::Init(int newWorldIndex, int newGateIndex) {
    worldIndex = newWorldIndex;
    gateIndex = newGateIndex;
    for (int i = 0; i < static_cast<int>(tickets.size()); ++i) {
        tickets[i]->SetActive(i == gateIndex);
        ticketsButtons[i]->SetActive(i == gateIndex);
    }
    auto& progressChanged = GetPlayer().ProgressChanged();
    progressChanged.Remove(this, &CityGate::OnProgressChanged);
    progressChanged.Add(this, &CityGate::OnProgressChanged);
    UpdateLockState();
}

bool CityGate::IsClaimed() const {
    return GetPlayer().GetProgress().GetWorld(worldIndex).GetCollection().GetGateClaimed(gateIndex);
}

void CityGate::UpdateLockState() {
    if (animationMode) return;
    ticket->SetActive(IsClaimed());
    button->SetInteractable(!IsClaimed());
}

void CityGate::SetActiveAnimationMode(bool active) {
    animationMode = active;
    if (active) ticket->SetActive(false);
    else UpdateLockState();
}

void CityGate::Open() {
    SetActiveAnimationMode(false);
    openGate->SetAlpha(0);
    Commands::RunOn(Commands::AlphaTo(openGate, 1, 0.25), *this);
}

// Ignores taps if the gate before this one is still closed.
void CityGate::OnButtonPressed() {
    auto& collection = GetPlayer().GetProgress().GetWorld(worldIndex).GetCollection();
    if (IsClaimed() || (gateIndex > 0 && !collection.GetGateClaimed(gateIndex - 1))) return;
    ticketWanted();
}

}  // namespace Corvex
