#pragma once

#include <vector>

#include "engine/animation/Curve.h"
#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "engine/ui/ScrollView.h"
#include "game/events/pass/BPBackground.h"
#include "game/events/pass/BPStageUI.h"
#include "game/events/pass/BattlePassAnimationControl.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// The page of the city pass. It shows the stages along a path, which lights up as the player wins points. When the
// page opens, it first shows the progress that the player has already seen, and then what they have won since. When
// players without a golden ticket close the page, they are offered one.
class PopupBattlePassPage : public PopupBase {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static constexpr float BackgroundSlotHeight = 280;   // height of a stage

    bool GetActivateAllButtonsOnOpen() const override { return false; }
    void ClosePopup() override;

    float GetRailWayHeight(int level, int point) const;
    void SetRailWayHeight(float height) { railWayProgress->SetHeight(height); }
    CommandEnumerator ScrollDownToLevel(int toLevel, double scrollTime);
    const Engine::Handle<BattlePassAnimationControl>& GetAnimationControl() const { return animationControl; }

    // Blocks all input until the token is released. Meanwhile, a tap fast-forwards the animations.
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
    void ShowStages();
    void Build();
    void UpdateUI();
    void OnClickGoldenTicket();
    void OnClickHelpButton();
    void OnInputBlocked(bool isBlocked);
    void HandToTutorial();

    Engine::Handle<BPStageUI> stageTemplate, lastStageTemplate;
    Engine::Handle<BPBackground> backgroundTemplate;
    Engine::Handle<Engine::ScrollView> scrollView;
    Engine::Handle<Engine::Transform> rewardsParentTrans, backgroundParentTrans;
    Engine::Handle<Engine::Transform> railWayBackground, railWayProgress;   // the path and its lit part; both begin at the top
    float railwayProgressOffset = 100;
    Engine::Curve scrollCurve;
    Engine::Handle<BattlePassAnimationControl> animationControl;
    Engine::Handle<Engine::Canvas> topCanvas;                               // drawn above everything else while particles fly
    Engine::Handle<Engine::Transform> titleTransform, backgroundTransform;
    Engine::Handle<Engine::Text> title;
    Engine::Handle<Engine::SceneObject> blocker, goldenTicketContainer, ftueProgressArea;
    Engine::Handle<Engine::Button> goldenTicketButton, helpButton;

    std::vector<Engine::Handle<BPStageUI>> rewardsList;   // indexed by level
    std::vector<Engine::Handle<BPBackground>> rewardbackgroundList;
    CommandLibrary::Holders inputHold;
    CommandLibrary::Token fastForward;
};

class PopupBattlePassPageV2 : public PopupBattlePassPage {};

}  // namespace Corvex::Zuzivaz
