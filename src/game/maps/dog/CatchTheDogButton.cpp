#include "game/maps/dog/CatchTheDogButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/maps/dog/CatchTheDog.h"

namespace Corvex {

REGISTER_COMPONENT(CatchTheDogButton)

void CatchTheDogButton::Describe(Engine::Fields& fields) { AUTHORED(fields, buttonText, fillImg, button); }

void CatchTheDogButton::OnCreate() { button->clicked.Add(*this, [] { CatchTheDog::Explain(); }); }

void CatchTheDogButton::OnUpdate() {
    const auto countdown = CatchTheDog::GetCountdown();
    if (!countdown) return;
    buttonText->SetText(countdown->timeLeft);
    fillImg->SetFillAmount(countdown->passed);
}

}  // namespace Corvex
