#include "game/events/pass/PopupBattlePassPage.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/audio/AudioController.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/events/BattlePassManager.h"
#include "game/events/pass/PopupBattlePassHelp.h"
#include "game/events/pass/PopupBattlePassTicketPurchase.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/FastForward.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;
using Placement = BattlePassTicketPurchasePopupData::Placement;

REGISTER_COMPONENT(PopupBattlePassPage)
REGISTER_COMPONENT(PopupBattlePassPageV2)

namespace {

// Positions of the title and the background, relative to the top of the screen.
constexpr float TitleTopDistance = -40, TitleTopDistanceWithNotch = -65;
constexpr float BackgroundTopDistance = 30, BackgroundTopDistanceWithNotch = 5;

constexpr int emptyRows = 1;   // below the last stage
constexpr float overscrollHeight = 1500;   // added to the background of the empty row, for players who scroll too far
constexpr double openingScrollSeconds = 0.3;

BattlePassManager& GetPass() { return *BattlePassManager::GetInstance(); }

}  // namespace

void PopupBattlePassPage::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, stageTemplate, lastStageTemplate, backgroundTemplate, scrollView, rewardsParentTrans,
             backgroundParentTrans, railWayBackground, railWayProgress, railwayProgressOffset, scrollCurve, animationControl,
             topCanvas, titleTransform, backgroundTransform, title, blocker, goldenTicketContainer, ftueProgressArea,
             goldenTicketButton, helpButton);
}

// The page is updated when the city pass changes while it is open, for example when the player buys the golden ticket.
void PopupBattlePassPage::OnCreate() {
    PopupBase::OnCreate();
    // Some animations hold the page's input until they have ended.
    inputHold.changed = [self = Engine::Handle(this)](bool isBlocked) {
        if (self) self->OnInputBlocked(isBlocked);
    };
    goldenTicketButton->clicked.Add(this, &PopupBattlePassPage::OnClickGoldenTicket);
    helpButton->clicked.Add(this, &PopupBattlePassPage::OnClickHelpButton);
    GetPass().onUpdateUI.Add(*this, [this] {
        if (IsActiveAndEnabled()) UpdateUI();
    });
    // When the player has bought the golden ticket and closed the popup about it, the locks on the golden side open. They all share
    // one sound.
    GetPass().onGoldenActivePopupClose.Add(*this, [this] {
        if (IsActiveAndEnabled()) AudioController::GetInstance().PlayAudio(SoundEffectType::BattlePass_LocksOpen);
    });
}

// On phones with a notch, moves the title and the picture behind it down.
void PopupBattlePassPage::OnEnable() {
    PopupBase::OnEnable();
    const bool hasNotch = CanvasScalerInitializer::GetTopOffset() > 0;
    const auto setY = [](Engine::Transform& part, float y) { part.SetAnchoredPosition({part.GetAnchoredPosition().x, y}); };
    setY(*titleTransform, hasNotch ? TitleTopDistanceWithNotch : TitleTopDistance);
    setY(*backgroundTransform, hasNotch ? BackgroundTopDistanceWithNotch : BackgroundTopDistance);
}

// While a reward flies, its counters appear at the top. The title and the help button fade out to make room for them.
void PopupBattlePassPage::OnUpdate() {
    constexpr float alphaPerSecond = 5;
    const bool isRewardFlying = static_cast<bool>(PopupManager::GetInstance().GetPopup<PopupRewardsFly>());
    const float change = (isRewardFlying ? -alphaPerSecond : alphaPerSecond) * static_cast<float>(Engine::Clock::GetDelta());
    for (Engine::SceneObject* part : {&titleTransform->GetObject(), &helpButton->GetObject()}) {
        float& alpha = part->GetComponent<Engine::CanvasGroup>()->alpha;
        alpha = std::clamp(alpha + change, 0.0f, 1.0f);
    }
}

void PopupBattlePassPage::SetSorting(int order) {
    PopupBase::SetSorting(order);
    topCanvas->sortingOrder = order + 1;
}

void PopupBattlePassPage::UpdatePopup(const PopupData&) {
    SetTopCanvas(false);   // the canvas is still on top if the page was closed while particles were flying
    if (const BattlePass* pass = BattlePassManager::GetBPConfig()) title->SetKey(pass->battlePassNameLocalTag);
    ShowStages();
}

// --- The list of stages

// Called each time the page opens. Shows the progress that the player has seen there the last time. BattlePassAnimationControl then
// adds the points that they have won since.
void PopupBattlePassPage::ShowStages() {
    const int stageCount = GetPass().GetBPMaxLevel() + 1;   // the next pass can have another number of stages
    if (static_cast<int>(rewardsList.size()) != stageCount) Build();
    UpdateUI();
    railWayBackground->SetHeight(static_cast<float>(stageCount) * BackgroundSlotHeight - railwayProgressOffset);
    SetRailWayHeight(GetRailWayHeight(GetPass().GetLevelSeenOnPage(), GetPass().GetPointsSeenOnPage()));
    animationControl->SetRewardsList(rewardsList);
    // Runs on the manager of the city pass, because the page isn't active yet.
    Commands::RunOn(ScrollDownToLevel(GetPass().GetLevelSeenOnPage(), openingScrollSeconds), GetPass());
}

// Creates a row with its background for each stage of the pass, and replaces those of an earlier pass.
void PopupBattlePassPage::Build() {
    for (const auto& row : rewardsList) row->GetObject().Destroy();
    for (const auto& background : rewardbackgroundList) background->GetObject().Destroy();
    rewardsList.clear();
    rewardbackgroundList.clear();

    const int count = GetPass().GetBPMaxLevel() + 1;
    const auto add = [](auto& list, const auto& original, Engine::Transform& parent, int index) {
        list.push_back(&Engine::SceneObject::Instantiate(original, &parent));
        list.back()->GetTransform().SetAnchoredPosition({0, -BackgroundSlotHeight * static_cast<float>(index)});
    };
    for (int level = 0; level < count; ++level) {
        add(rewardsList, level + 1 < count ? stageTemplate : lastStageTemplate, *rewardsParentTrans, level);
        add(rewardbackgroundList, backgroundTemplate, *backgroundParentTrans, level);
        rewardsList.back()->InitUI(level, *this);
    }
    // Below the last stage is an empty row. Its background goes on below the end of the list, for players who scroll too far.
    add(rewardbackgroundList, backgroundTemplate, *backgroundParentTrans, count);
    rewardbackgroundList.back()->Show(/*look=*/{});   // without the lines and the highlight that stages can have
    rewardbackgroundList.back()->AddHeight(overscrollHeight);
    scrollView->content->SetHeight(BackgroundSlotHeight * static_cast<float>(count + emptyRows));
}

// Shows in each stage which rewards the player can collect, and highlights the current stage.
void PopupBattlePassPage::UpdateUI() {
    if (!BattlePassManager::HasBattlePass()) return;
    for (std::size_t level = 0; level < rewardsList.size(); ++level) {
        rewardsList[level]->UpdateUI();
        const bool isCurrent = static_cast<int>(level) == GetPass().GetCurrentLevel();
        rewardbackgroundList[level]->Show({.isHighlighted = isCurrent, .hasTopSeparator = level > 0});
    }
}

// A path leads down through the rows of all stages. It is lit as far as the player has come. Returns the length of the lit part for
// players who have reached stage `level`, and have `point` of the points that they need for the next one.
float PopupBattlePassPage::GetRailWayHeight(int level, int point) const {
    const int lastLevel = GetPass().GetBPMaxLevel();
    const int litRows = std::min(level, lastLevel) + 1;   // levels start at 0, and the row of the reached stage is lit, too
    float shareOfNextRow = 0;
    if (level < lastLevel) {
        const int pointsToNextStage = GetPass().GetPointsRequired(level);
        shareOfNextRow = pointsToNextStage >= 1 ? static_cast<float>(point) / static_cast<float>(pointsToNextStage) : 1;
    }
    return (shareOfNextRow + static_cast<float>(litRows)) * BackgroundSlotHeight - railwayProgressOffset;
}

// Scrolls to a stage as soon as the player has seen the page for one frame. If there is only one stage, the page stays at the top.
CommandEnumerator PopupBattlePassPage::ScrollDownToLevel(int toLevel, double scrollTime) {
    const Engine::Handle self(this);   // null if the game quits meanwhile
    co_yield Commands::WaitWhile([self] { return self && !self->GetObject().IsActive(); });
    co_yield Commands::WaitForFrames(1);
    if (!self || rewardsList.empty()) co_return;
    const int lastLevel = GetPass().GetBPMaxLevel();
    const float distance = static_cast<float>(std::clamp(toLevel, 0, lastLevel)) / static_cast<float>(std::max(lastLevel, 1));
    const float end = 1 - distance;   // the page is at the top at 1, and at the bottom at 0
    const float start = scrollView->GetNormalizedPosition().y;
    co_yield Commands::Duration([self, start, end](double share) {
        if (!self) return;
        const float progress = share < 1 ? self->scrollCurve.Evaluate(static_cast<float>(share)) : 1;
        self->scrollView->SetNormalizedPosition({0, glm::mix(start, end, progress)});
    }, scrollTime);
}

// --- Blocking input during animations

// Called when the first animation begins that blocks the page, and when the last one has ended. Meanwhile, a tap anywhere speeds
// the animations up.
void PopupBattlePassPage::OnInputBlocked(bool isBlocked) {
    blocker->SetActive(isBlocked);
    const auto isWatched = [this] {   // false while another popup covers the page, unless it shows a flying reward
        const auto top = PopupManager::GetInstance().GetCurrentPopup();
        return top.Get() == this || dynamic_cast<PopupRewardsFly*>(top.Get());
    };
    fastForward = isBlocked ? FastForward::Offer(isWatched) : nullptr;
}

// --- Closing the page, buttons, and the tutorial

// Called when the player wants to close the page. Offers them the golden ticket first. The page stays open if they buy it.
void PopupBattlePassPage::ClosePopup() {
    if (inputHold.IsHeld()) return;
    if (GetPass().IsGolden() || GetPass().GetBPState() != BattlePassState::Running) return Close();
    SetButtonsInteractable(false);
    const auto leave = [self = Engine::Handle(this)] {
        if (!self) return;
        const bool wasTicketBought = GetPass().IsGolden();
        if (wasTicketBought) return self->SetButtonsInteractable(true);
        self->Close();
    };
    BattlePassTicketPurchasePopupData data;
    data.placement = Placement::BattlePassPUCloseWithoutGold;
    data.onClose = data.onSilentError = data.onUnopenable = leave;
    PopupManager::GetInstance().ShowPopup<PopupBattlePassTicketPurchase>(OpenFlags::None, data);
}

void PopupBattlePassPage::OnClickGoldenTicket() {
    if (!GetPass().IsGolden()) GetPass().ShowTicketPurchase();
}

void PopupBattlePassPage::OnClickHelpButton() { PopupManager::GetInstance().ShowPopup<PopupBattlePassHelp>(); }

void PopupBattlePassPage::OnFadedIn() {
    animationControl->OnPageOpen();
    HandToTutorial();
}

// Tells the tutorial of the city pass, if it is running, what it should point at on this page.
void PopupBattlePassPage::HandToTutorial() {
    auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<BattlePassFTUE>();
    if (!tutorial || rewardsList.empty()) return;
    tutorial->upgradeToFirstClass = goldenTicketContainer;
    tutorial->battlePassProgress = ftueProgressArea;
    tutorial->battlePassFirstFreeRewardButton = rewardsList.front()->GetFreeButtonUI()->GetButton();
    tutorial->showHelp = [self = Engine::Handle(this)](const std::function<void()>& onClose) {
        PopupDataBase data;
        data.onClose = data.onUnopenable = [self, onClose] {
            if (self) self->scrollView->SetNormalizedPosition({0, 1});   // scrolls back to the first gift, which the tutorial needs
            onClose();
        };
        PopupManager::GetInstance().ShowPopup<PopupBattlePassHelp>(OpenFlags::None, data);
    };
}

}  // namespace Corvex::Zuzivaz
