#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Particles.h"
#include "engine/text/Text.h"
#include "game/events/BattlePassState.h"
#include "game/events/pass/BattlePassStageIconSelector.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The points of the stage that the player works towards. On the pass's page it is told when to count up what he has won; elsewhere
// it shows his last gain by itself, or only where he stands.
class BPProgressBarUI : public Engine::Component {
public:
    using ProgressType = BattlePassProgressType;

    void ShowProgressBeforeAnimation();
    void UpdateProgressUI(int point, int maxPoint, int level);
    CommandLibrary::CommandEnumerator UpdateProgressAnimation();
    void PlayTokenHitAnimation();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Standing {
        int level, points;
    };

    Standing GetStart() const;
    void ShowStanding(Standing standing);
    CommandLibrary::CommandEnumerator CountTo(Standing& standing, int goal);
    CommandLibrary::CommandEnumerator ShowLastGain();
    void ShowAddedPoints();

    ProgressType progressType = ProgressType::ShowCurrentProgress;
    Engine::Handle<Engine::SceneObject> root;
    Engine::Handle<Engine::Image> progressImg;
    Engine::Handle<Engine::Text> progressText, levelText;
    Engine::Handle<Engine::Text> addAmountText;                                // may be missing, as all below
    Engine::Handle<BattlePassStageIconSelector> iconSelector;
    Engine::Handle<Engine::ParticleEmitter> tokenParticleStar, tokenParticleFlash;
    Engine::Handle<Engine::Animator> animator;
    bool holdAtFullProgress = false;
    float fillSpeed = 1.5f;                                                    // of the bar, a second
    float fillTimeslot = 0.06f;                                                // seconds for each point
    float delay = 0;                                                           // seconds until it begins by itself
    int addedPoints = 0;
    float targetFillAmount = 0;
};

}  // namespace Corvex
