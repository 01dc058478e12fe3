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
    int GetDotIndex(int stage) const { return stageCount - 1 - stage; }   // the first stage, 0, is the last dot
    void Bump();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowLight(int dotIndex, bool isShown) const;   // does nothing if there is no such dot

    Engine::Handle<Engine::Animator> indicatorAnimator;
    std::vector<Engine::Handle<Engine::SceneObject>> stages, indicators;
    int currentStage = 0, stageCount = 0;
};

}  // namespace Corvex::Zuzivaz
