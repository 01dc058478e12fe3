#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/PendingAmount.h"
#include "game/foundation/settings/Setting.h"

namespace Engine {
class Button;
}

namespace Corvex {

class LevelMapBehaviour;

// Base class of the widgets that count stars and souvenirs at the side of the map. When the progress bar of a
// widget is full, a tap opens a landmark or a gate.
//
// A reward that is still flying to the widget is on hold, and isn't counted before it arrives.
class MapWidget : public Engine::Component {
public:
    virtual void Refresh() = 0;
    [[nodiscard]] CommandLibrary::Token Hold(int count) { return rewardsOnTheWay.Hold(count); }
    void AnimateButtonShine() { animator->SetTrigger("playShine"); }
    void AnimateRewardTally(int numRewardsWon);
    void ShowOpenAnimation() { animator->SetTrigger("Open"); }

    bool IsShown() const { return background->IsActiveSelf(); }
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }
    virtual void OnButtonPressed() = 0;

    void Describe(Engine::Fields& fields) override;

protected:
    virtual void OnArrival() {}   // called by an event of the animation when a reward arrives

    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

    bool IsMapReady() const;
    void SetShown(bool isShown) { background->SetActive(isShown); }
    void ShowAmount(int amount, int goal);

    Engine::Handle<LevelMapBehaviour> levelMap;
    Engine::Handle<Engine::Animator> animator;
    CommandLibrary::PendingAmount rewardsOnTheWay;

private:
    void OnProgressChanged(const SettingTexts&) { Refresh(); }

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> background;   // parent of all visible parts
    Engine::Handle<Engine::Image> processBar;
    Engine::Handle<Engine::Text> processText, rewardTally;
    int lastOnTheWay = 0;
};

}  // namespace Corvex
