#pragma once

#include <functional>

#include "engine/animation/Animator.h"

namespace Corvex::Zuzivaz {

// A balloon that the player has earned. It flies to the place where balloons are counted.
class StreakEventBalloonCollect : public Engine::Component {
public:
    void ShowAnim(std::function<void()> onHit, bool onMap);
    void Hide();
    void Activate(bool on) { GetObject().SetActive(on); }

    void Describe(Engine::Fields& fields) override;

private:
    void OnHit();   // called by the animation

    Engine::Handle<Engine::Animator> animator;
    std::function<void()> hit;
};

}  // namespace Corvex::Zuzivaz
