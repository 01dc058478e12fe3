#include "game/play/souvenirs/CollectableProgressBar.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(CollectableProgressBar)

void CollectableProgressBar::Describe(Engine::Fields& fields) {
    AUTHORED(fields, seperators, glows, filling);
}

void CollectableProgressBar::Init(int newGoal, int newCollected) {
    goal = std::max(newGoal, 1);
    collected = newCollected;
    glowIndex = 0;
    for (const auto& glow : glows) glow->SetEnabled(false);
    Assert::IsTrue(goal - 1 < std::ssize(seperators), "seperatorsNeeded < seperators.Length");
    for (int i = 0; i < std::ssize(seperators); ++i) {
        seperators[i]->SetEnabled(i + 1 < goal);
        Engine::Transform& place = seperators[i]->GetTransform();
        place.SetAnchoredPosition({GetStart(i + 1), place.GetAnchoredPosition().y});
    }
    Fill();
}

void CollectableProgressBar::Increase() {
    collected = std::min(goal, collected + 1);
    Fill();
    Assert::IsTrue(glowIndex < std::ssize(glows), "glowIndex < glows.Length");
    if (glowIndex >= std::ssize(glows)) return;

    const float shift = glowIndex == 0 || glowIndex == goal - 1 ? -2 : 0;
    const auto& glow = glows[glowIndex++];
    Engine::Transform& place = glow->GetTransform();
    place.SetWidth(GetWidth() / goal + GlowOffset);
    place.SetAnchoredPosition({shift + GetStart(collected - 1), place.GetAnchoredPosition().y});
    glow->SetEnabled(true);
}

float CollectableProgressBar::GetStart(int part) const {
    const float seperatorWidth = seperators.empty() ? 0 : seperators.front()->GetTransform().GetSize().x;
    return seperatorWidth - 2 + part * GetWidth() / goal;
}

void CollectableProgressBar::Fill() {
    filling->SetFillAmount(static_cast<float>(collected) / static_cast<float>(goal));
}

}  // namespace Corvex
