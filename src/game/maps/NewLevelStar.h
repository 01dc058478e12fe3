#pragma once

#include <array>
#include <functional>

#include "engine/animation/Animator.h"

namespace Corvex {

// Animation of a new star that lands on its level's button. At the moment of the hit, the animation calls OnHit(), which calls
// `onHit`. Only then should the button show the star itself.
class NewLevelStar : public Engine::Component {
public:
    using Action = std::function<void()>;

    void ShowStar(int index, Action onHit) { Show("showStar", onHits, index, std::move(onHit)); }
    void ShowBlueStar(int index, Action onHit) { Show("showBlue", onHitsBlue, index, std::move(onHit)); }
    void ShowEOCScore(int index, Action onHit) { Show("showEOCScore", onHitsAtFestival, index, std::move(onHit)); }

    void OnHit(int index) { Hit(onHits, index); }       // called by the animation; `index` starts at 0
    void OnHitBlue(int index) { Hit(onHitsBlue, index); }
    void OnHitAtFestival(int index) { Hit(onHitsAtFestival, index); }

    void Describe(Engine::Fields& fields) override;

private:
    using Actions = std::array<Action, 3>;

    void Show(const std::string& trigger, Actions& actions, int index, Action onHit);
    static void Hit(const Actions& actions, int index);

    Engine::Handle<Engine::Animator> animator;
    Actions onHits, onHitsBlue, onHitsAtFestival;
};

}  // namespace Corvex
