#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Particles.h"
#include "engine/text/Text.h"
#include "game/events/BattlePassState.h"
#include "game/events/pass/BattlePassStageIconSelector.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows how many points the player has collected for the next stage of the city pass. `progressType` decides when the bar counts
// up new points: when the page tells it to, automatically, or not at all.
class BPProgressBarUI : public Engine::Component {
public:
    using ProgressType = BattlePassProgressType;

    void ShowProgressBeforeAnimation();
    void UpdateProgressUI(int points, int pointsForNextStage, int stage);
    CommandLibrary::CommandEnumerator UpdateProgressAnimation();
    void PlayTokenHitAnimation();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Progress {
        int level;    // a stage of the city pass, counted from 0
        int points;   // collected in this stage
    };

    Progress GetLastShownProgress() const;
    void ShowProgress(Progress progress);
    void ShowProgressAtOnce(Progress progress);
    CommandLibrary::CommandEnumerator CountPointsUpTo(Progress& progress, int goal);
    CommandLibrary::CommandEnumerator CountUpLastLevel();
    void ShowAddedPoints();

    ProgressType progressType = ProgressType::ShowCurrentProgress;
    Engine::Handle<Engine::SceneObject> root;
    Engine::Handle<Engine::Image> progressImg;
    Engine::Handle<Engine::Text> progressText, levelText;
    Engine::Handle<Engine::Text> addAmountText;   // may be null, like all references below
    Engine::Handle<BattlePassStageIconSelector> iconSelector;
    Engine::Handle<Engine::ParticleEmitter> tokenParticleStar, tokenParticleFlash;
    Engine::Handle<Engine::Animator> animator;
    bool holdAtFullProgress = false;              // keeps the bar full for a moment when the player has reached a stage
    float fillSpeed = 1.5f;                       // share of the bar that is filled per second
    float fillTimeslot = 0.06f;                   // seconds from one new point to the next while the bar counts up
    float delay = 0;                              // seconds before the bar counts up automatically
    int addedPoints = 0;
    float targetFillAmount = 0;                   // OnUpdate() fills the bar smoothly up to this share
};

}  // namespace Corvex
