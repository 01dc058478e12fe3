#pragma once

#include <vector>

#include "engine/animation/Animator.h"

namespace Corvex::Zuzivaz {

// A dot for each stage, the first one on the right, of which one is lit. The dots are its children "Stage1", "Stage2"
// and so on, and each has a child "active".
class UIStageIndicator : public Engine::Component {
public:
    void SetStageCount(int count);   // a single stage shows no dots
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
