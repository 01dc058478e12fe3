#pragma once

#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"

namespace Corvex {
class CanvasOrderLayerAnimationAccessor;
}

namespace Corvex::Zuzivaz {

// The badges of all leagues in a row, with the player's in front. When he has risen or fallen, the old one gives way to the
// new one before his eyes, once they are seen.
class TournamentBadges : public Engine::Component {
public:
    void Init(int league, bool shine, int animateFromLeague, int baseSortingLayer);   // -1: without a change
    void SetBaseSortingLayer(int order);
    void AnimationEnded();   // by the animation

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { Show(); }

private:
    using Badge = Engine::Handle<Engine::Image>;

    void Show();
    void Remember();
    int Find(const Badge& badge) const;
    void PutOnTop(int shown);
    void Swap(int source, int target);
    Engine::Routine Change(const char* trigger);

    Badge topBadge, relegationBadge, promotionBadge;
    std::vector<Badge> sortedBadges;             // by league, with these three among them
    Engine::Handle<Engine::SceneObject> shineGo;
    Engine::Handle<Engine::Animator> animator;
    std::vector<Engine::Handle<CanvasOrderLayerAnimationAccessor>> canvasLayerAccessors;
    std::vector<Engine::SpriteRef> sortedSprites;   // as they were authored
    int league = -1, oldLeague = -1;
    bool shines = false;
    Engine::RunningRoutine change;
};

}  // namespace Corvex::Zuzivaz
