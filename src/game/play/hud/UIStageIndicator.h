#pragma once

#include <vector>

#include "engine/animation/Animator.h"

namespace Corvex::Zuzivaz {

// Shows a dot for each stage, from right to left. The dot of the current stage is lit. The dots are the child objects
// "Stage1", "Stage2" and so on. Each dot has a child object "active", which is visible while the dot is lit.
class UIStageIndicator : public Engine::Component {
public:
    void SetStageCount(int count);   // no dots are visible if `count` is 1
    void SetCurrentStage(int newStage);
    int GetIndex(int stageNumber) const { return stageCount - 1 - stageNumber; }
    void Bump();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowIndicator(int index, bool isShown) const;

    Engine::Handle<Engine::Animator> indicatorAnimator;
    std::vector<Engine::Handle<Engine::SceneObject>> stages, indicators;
    int currentStage = 0, stageCount = 0;
};

}  // namespace Corvex::Zuzivaz
