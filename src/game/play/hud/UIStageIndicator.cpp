#include "game/play/hud/UIStageIndicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(UIStageIndicator)

void UIStageIndicator::Describe(Engine::Fields& fields) { AUTHORED(fields, indicatorAnimator); }

void UIStageIndicator::OnCreate() {
    while (const auto stage = GetObject().Find(fmt::format("Stage{}", stages.size() + 1))) {
        stages.push_back(stage);
        indicators.push_back(stage->Find("active"));
        Assert::IsNotNull(indicators.back(), "indicatorGO != null");
    }
    Assert::IsFalse(stages.empty(), "stages.Count > 0");
    ASSERT_PRESENT(indicatorAnimator);
}

void UIStageIndicator::SetStageCount(int count) {
    Assert::IsTrue(count >= 0 && count <= std::ssize(stages), "stageCount >= 0 && stageCount <= stages.Count");
    stageCount = count;
    for (int i = 0; i < std::ssize(stages); ++i) {
        stages[i]->SetActive(count > 1 && i < count);
        ShowIndicator(i, false);
    }
    currentStage = 0;
    ShowIndicator(GetIndex(currentStage), true);
}

void UIStageIndicator::SetCurrentStage(int newStage) {
    Assert::IsTrue(newStage >= 0 && newStage <= std::ssize(stages), "newStage >= 0 && newStage <= stages.Count");
    ShowIndicator(GetIndex(currentStage), false);
    ShowIndicator(GetIndex(newStage), true);
    currentStage = newStage;
}

void UIStageIndicator::ShowIndicator(int index, bool isShown) const {
    if (index >= 0 && index < std::ssize(indicators) && indicators[index]) indicators[index]->SetActive(isShown);
}

void UIStageIndicator::Bump() { indicatorAnimator->SetTrigger("Bump"); }

}  // namespace Corvex::Zuzivaz
