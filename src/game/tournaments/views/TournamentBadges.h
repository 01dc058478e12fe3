#pragma once

#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"

namespace Corvex {
class CanvasOrderLayerAnimationAccessor;
}

namespace Corvex::Zuzivaz {

// Shows the badges of all leagues in a row, with the player's league in front. If the player was promoted or relegated,
// animates the change as soon as the popup is open.
class TournamentBadges : public Engine::Component {
public:
    // animateFromLeague is the player's previous league, or -1 if there is no change to animate.
    void Init(int league, bool shine, int animateFromLeague, int baseSortingLayer);
    void SetBaseSortingLayer(int order);
    void AnimationEnded();   // called by an event in the animation

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { Show(); }

private:
    using Badge = Engine::Handle<Engine::Image>;

    void Show();
    void SaveSprites();
    void PutOnTop(int topLeague);
    std::string PrepareChange(int previousLeague);
    Engine::Routine Animate(std::string state);

    Badge topBadge;
    std::vector<Badge> sortedBadges;   // one for each league, including topBadge
    Engine::Handle<Engine::SceneObject> shineGo;
    Engine::Handle<Engine::Animator> animator;
    std::vector<Engine::Handle<CanvasOrderLayerAnimationAccessor>> canvasLayerAccessors;
    std::vector<Engine::SpriteRef> sortedSprites;   // the badges of all leagues, from the lowest to the highest
    int league = -1, oldLeague = -1;
    bool shines = false;
    Engine::RunningRoutine animation;
};

}  // namespace Corvex::Zuzivaz
