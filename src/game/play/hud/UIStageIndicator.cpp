#include "game/play/hud/UIStageIndicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(UIStageIndicator)

void UIStageIndicator::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, indicatorAnimator); }

// Finds the dots, which are objects in the template.
void UIStageIndicator::OnCreate() {
    while (const auto stage = GetObject().Find(fmt::format("Stage{}", stages.size() + 1))) {
        stages.push_back(stage);
        indicators.push_back(stage->Find("active"));
        Assert::IsNotNull(indicators.back(), "indicatorGO != null");
    }
    Assert::IsFalse(stages.empty(), "stages.Count > 0");
    ASSERT_PRESENT(indicatorAnimator);
}

// Shows a dot for each stage of the level, and lights the dot of the first stage. A single stage needs no dot.
void UIStageIndicator::SetStageCount(int count) {
    stageCount = count;
    Assert::IsTrue(stageCount >= 0 && stageCount <= std::ssize(stages), "stageCount >= 0 && stageCount <= stages.Count");
    for (int dot = 0; dot < std::ssize(stages); ++dot) {
        stages[dot]->SetActive(stageCount > 1 && dot < stageCount);
        ShowLight(dot, /*isShown=*/false);
    }
    currentStage = 0;
    ShowLight(GetDotIndex(currentStage), /*isShown=*/true);   // the dots run backwards: the first stage has the last dot
}

// Stages are counted from 0. After the last stage, `newStage` can be the number of stages. No dot is lit then.
void UIStageIndicator::SetCurrentStage(int newStage) {
    Assert::IsTrue(newStage >= 0 && newStage <= std::ssize(stages), "newStage >= 0 && newStage <= stages.Count");
    ShowLight(GetDotIndex(currentStage), /*isShown=*/false);
    ShowLight(GetDotIndex(newStage), /*isShown=*/true);
    currentStage = newStage;
}

void UIStageIndicator::ShowLight(int dotIndex, bool isShown) const {
    if (dotIndex >= 0 && dotIndex < std::ssize(indicators) && indicators[dotIndex]) indicators[dotIndex]->SetActive(isShown);
}

void UIStageIndicator::Bump() { indicatorAnimator->SetTrigger("Bump"); }

}  // namespace Corvex::Zuzivaz
