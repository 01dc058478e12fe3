#pragma once

#include <vector>

#include "engine/animation/Curve.h"
#include "engine/graphics/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "game/events/pass/BPBackground.h"
#include "game/events/pass/BPStageUI.h"
#include "game/events/pass/BattlePassAnimationControl.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// The city pass: its stages along a way that the player's points light up. It opens as the player last saw it, and then plays what
// he has won since. Whoever has no ticket is offered one when he leaves.
class PopupBattlePassPage : public PopupBase {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static constexpr float BackgroundSlotHeight = 280;   // of each stage

    bool GetActivateAllButtonsOnOpen() const override { return false; }
    void ClosePU() override;

    float GetRailWayHeight(int level, int point) const;
    void SetRailWayHeight(float height) { railWayProgress->SetHeight(height); }
    CommandEnumerator ScrollDownToLevel(int toLevel, double scrollTime);
    const Engine::Handle<BattlePassAnimationControl>& GetAnimationControl() const { return animationControl; }

    // Nothing answers as long as somebody keeps it, but a tap takes what is shown to its end.
    [[nodiscard]] CommandLibrary::Token HoldInput() { return inputHold.Hold(); }
    void SetTopCanvas(bool overrideSorting) { topCanvas->overridesSorting = overrideSorting; }
    void SetSorting(int order) override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;

private:
    void ReFreshList();
    void Build();
    void UpdateUI();
    void OnClickGoldenTicket();
    void OnClickHelpButton();
    void OnInputHeld(bool isHeld);
    void HandToTutorial();

    Engine::Handle<BPStageUI> stageTemplate, lastStageTemplate;
    Engine::Handle<BPBackground> backgroundTemplate;
    Engine::Handle<Engine::ScrollView> scrollView;
    Engine::Handle<Engine::Transform> rewardsParentTrans, backgroundParentTrans;
    Engine::Handle<Engine::Transform> railWayBackground, railWayProgress;   // hang from the top
    float railwayProgressOffset = 100;
    Engine::Curve scrollCurve;
    Engine::Handle<BattlePassAnimationControl> animationControl;
    Engine::Handle<Engine::Canvas> topCanvas;                               // above all else while particles fly
    Engine::Handle<Engine::Transform> titleTransform, backgroundTransform;
    Engine::Handle<Engine::SceneObject> blocker, goldenTicketContainer, ftueProgressArea;
    Engine::Handle<Engine::Button> goldenTicketButton, helpButton;

    std::vector<Engine::Handle<BPStageUI>> rewardsList;                     // by level
    std::vector<Engine::Handle<BPBackground>> rewardbackgroundList;
    CommandLibrary::Holders inputHold;
    CommandLibrary::Token haste;
};

class PopupBattlePassPageV2 : public PopupBattlePassPage {};

}  // namespace Corvex::Zuzivaz
