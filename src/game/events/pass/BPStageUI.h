#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "game/events/pass/BPRewardButtonUI.h"
#include "game/events/pass/BattlePassStageIconSelector.h"

namespace Corvex {

// A stage on the pass's page: a stop on the way, with what everybody gets on one side and what the ticket adds on the
// other. It shows what the player has seen already; what he has reached since is unlocked before his eyes. Out of view it
// switches itself off.
class BPStageUI : public Engine::Component {
public:
    void InitUI(int newLevel, Zuzivaz::PopupBattlePassPage& newPage);
    void UpdateUI();
    CommandLibrary::CommandEnumerator PlayUnlockStageAnimation();
    void SetButtonActive(bool active);

    int GetLevel() const { return level; }
    const Engine::Handle<BPRewardButtonUI>& GetFreeButtonUI() const { return freeButtonUI; }
    const Engine::Handle<BPRewardButtonUI>& GetPaidButtonUI() const { return paidButtonUI; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    static constexpr float safeHight = 400;   // pixels beyond the screen

    void ShowProgress(bool isReached);

    Engine::Handle<Engine::Text> levelText;
    Engine::Handle<Engine::SceneObject> smallRailDown;   // where the way ends
    Engine::Handle<BattlePassStageIconSelector> iconSelector;
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<BPRewardButtonUI> freeButtonUI, paidButtonUI;

    Engine::Handle<Zuzivaz::PopupBattlePassPage> page;
    int level = -1;                                      // -1: not filled yet
    int seenRevision = -1;                               // of its place
    bool isInView = true;
};

}  // namespace Corvex
