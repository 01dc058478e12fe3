#include "game/play/souvenirs/CollectableProgressBar.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(CollectableProgressBar)

void CollectableProgressBar::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, seperators, glows, filling);
}

// Divides the bar into as many parts as the player needs copies of the souvenir, and fills those that they already have.
void CollectableProgressBar::Init(int newGoal, int newCollected) {
    goal = std::max(newGoal, 1);
    collected = newCollected;
    glowIndex = 0;
    for (const auto& glow : glows) glow->SetEnabled(false);
    const int seperatorsNeeded = goal - 1;   // one between two parts
    // The assertion only logs a warning. It already fails if there are just enough separators, and none to spare.
    Assert::IsTrue(seperatorsNeeded < std::ssize(seperators), "seperatorsNeeded < seperators.Length");
    for (int i = 0; i < std::ssize(seperators); ++i) {
        seperators[i]->SetEnabled(i < seperatorsNeeded);
        Engine::Transform& place = seperators[i]->GetTransform();
        place.SetAnchoredPosition({GetStart(i + 1), place.GetAnchoredPosition().y});
    }
    Fill();
}

// Called when the player gets another copy of the souvenir. Fills the next part of the bar, and makes it glow.
void CollectableProgressBar::Increase() {
    collected = std::min(goal, collected + 1);
    Fill();
    LightUp(/*part=*/collected - 1);
}

// The bar has a part for each copy of a souvenir that the player needs. They have just got another copy, so this makes its part
// glow from now on. Any glow fits any part, so this takes the next one that is still off.
void CollectableProgressBar::LightUp(int part) {
    Assert::IsTrue(glowIndex < std::ssize(glows), "glowIndex < glows.Length");
    if (glowIndex >= std::ssize(glows)) return;   // the assertion only logs that there are too few glows

    Engine::Image& glow = *glows[glowIndex];
    float left = GetStart(part);
    const bool isFirstGlow = glowIndex == 0;
    const bool isLastGlow = glowIndex == goal - 1;   // because the bar has `goal` parts
    if (isFirstGlow || isLastGlow) left -= 2;
    glow.GetTransform().SetWidth(GetWidth() / goal + GlowOffset);   // a bit wider than the part
    glow.GetTransform().SetAnchoredPosition({left, glow.GetTransform().GetAnchoredPosition().y});
    glow.SetEnabled(true);
    ++glowIndex;
}

float CollectableProgressBar::GetStart(int part) const {
    const float seperatorWidth = seperators.empty() ? 0 : seperators.front()->GetTransform().GetSize().x;
    return seperatorWidth - 2 + part * GetWidth() / goal;
}

void CollectableProgressBar::Fill() {
    filling->SetFillAmount(static_cast<float>(collected) / static_cast<float>(goal));
}

}  // namespace Corvex
