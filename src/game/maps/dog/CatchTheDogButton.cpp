#include "game/maps/dog/CatchTheDogButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/maps/dog/CatchTheDog.h"

namespace Corvex {

REGISTER_COMPONENT(CatchTheDogButton)

void CatchTheDogButton::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, timeLeftText, passedTimeBar, button); }

void CatchTheDogButton::OnCreate() { button->clicked.Add(*this, [] { CatchTheDog::Explain(); }); }

// In the dog challenge, the player has to reach a certain level in time. This button shows how much time is left.
void CatchTheDogButton::OnUpdate() {
    const auto countdown = CatchTheDog::GetCountdown();
    if (!countdown) return;   // no challenge is running; DogOnMap hides the button
    timeLeftText->SetText(countdown->timeLeft);
    passedTimeBar->SetFillAmount(countdown->passedShare);
}

}  // namespace Corvex
