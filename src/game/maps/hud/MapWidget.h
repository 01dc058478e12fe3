#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/OnHold.h"
#include "game/foundation/settings/Setting.h"

namespace Engine {
class Button;
}

namespace Corvex {

class LevelMapBehaviour;

// What the player collects on the map, at its side: a bar that fills up, and something that opens when it is full.
//
// What still flies in is on hold, and counts when it has arrived.
class MapWidget : public Engine::Component {
public:
    virtual void Refresh() = 0;
    [[nodiscard]] CommandLibrary::Token Hold(int count) { return onHold.Hold(count); }
    void AnimateButtonShine() { animator->SetTrigger("playShine"); }
    void AnimateRewardTally(int numRewardsWon);
    void ShowOpenAnimation() { animator->SetTrigger("Open"); }

    const Engine::Handle<Engine::Button>& GetButton() const { return button; }
    virtual void OnButtonPressed() = 0;

    void Describe(Engine::Fields& fields) override;

protected:
    virtual void OnArrival() {}   // called by the animation for each thing that flies in

    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

    bool IsMapReady() const;
    void SetShown(bool isShown) { background->SetActive(isShown); }
    void ShowAmount(int amount, int goal);

    Engine::Handle<LevelMapBehaviour> levelMap;
    Engine::Handle<Engine::Animator> animator;
    CommandLibrary::OnHold onHold;

private:
    void OnProgressChanged(const SettingTexts&) { Refresh(); }

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> background;   // all of it that shows
    Engine::Handle<Engine::Image> processBar;
    Engine::Handle<Engine::Text> processText, rewardTally;
    int shownOnHold = 0;
};

}  // namespace Corvex
