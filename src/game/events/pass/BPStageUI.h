#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "game/events/pass/BPRewardButtonUI.h"
#include "game/events/pass/BattlePassStageIconSelector.h"

namespace Corvex {

// A stage on the page of the city pass, with the free reward on one side and the golden ticket's reward on the other.
// If the player has reached the stage since they last opened the page, it first looks locked, and is then unlocked with
// an animation. The stage hides its parts while it is outside the screen.
class BPStageUI : public Engine::Component {
public:
    void InitUI(int newLevel, Zuzivaz::PopupBattlePassPage& newPage);
    void UpdateUI();
    CommandLibrary::CommandEnumerator PlayUnlockStageAnimation();
    void SetPartsActive(bool active);

    int GetLevel() const { return level; }
    const Engine::Handle<BPRewardButtonUI>& GetFreeButtonUI() const { return freeButtonUI; }
    const Engine::Handle<BPRewardButtonUI>& GetPaidButtonUI() const { return paidButtonUI; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    static constexpr float visibleMargin = 400;   // in pixels; stages that are this close to the screen stay visible

    void ShowProgress(bool isReached);

    Engine::Handle<Engine::Text> levelText;
    Engine::Handle<Engine::SceneObject> endOfPath;   // ends the path below the last stage
    Engine::Handle<BattlePassStageIconSelector> iconSelector;
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<BPRewardButtonUI> freeButtonUI, paidButtonUI;

    Engine::Handle<Zuzivaz::PopupBattlePassPage> page;
    int level = -1;             // -1 before InitUI()
    int checkedRevision = -1;   // the transform's revision when `isInView` was last updated
    bool isInView = true;
};

}  // namespace Corvex
