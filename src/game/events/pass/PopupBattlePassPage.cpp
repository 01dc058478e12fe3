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

constexpr float overscrollHeight = 1500;   // added to the background of the empty row, for players who scroll too far
constexpr double openingScrollSeconds = 0.3;

BattlePassManager& GetPass() { return *BattlePassManager::GetInstance(); }

// The page consists of rows, one for each stage of the city pass. Adds a copy of `original` to one of them. Row 0 is at the top.
template <class T>
T& CreateInRow(int row, const Engine::Handle<T>& original, Engine::Transform& parent) {
    T& copy = Engine::SceneObject::Instantiate(original, &parent);
    copy.GetTransform().SetAnchoredPosition({0, -PopupBattlePassPage::BackgroundSlotHeight * static_cast<float>(row)});
    return copy;
}

}  // namespace

void PopupBattlePassPage::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, stageTemplate, lastStageTemplate, backgroundTemplate, scrollView, rewardsParentTrans, backgroundParentTrans,
                railWayBackground, railWayProgress, railwayProgressOffset, scrollCurve, animationControl, topCanvas, titleTransform,
                backgroundTransform, title, blocker, goldenTicketContainer, ftueProgressArea, goldenTicketButton, helpButton);
}

// This page shows the rewards of the city pass. The golden ones are locked until the player buys the golden ticket.
void PopupBattlePassPage::OnCreate() {
    PopupBase::OnCreate();
    // During some animations, the player can't tap anything on the page. `inputHold` knows whether one of them is still running.
    inputHold.changed = [self = Engine::Handle(this)](bool isBlocked) {
        if (self) self->OnInputBlocked(isBlocked);
    };
    goldenTicketButton->clicked.Add(this, &PopupBattlePassPage::OnClickGoldenTicket);
    helpButton->clicked.Add(this, &PopupBattlePassPage::OnClickHelpButton);
    GetPass().onUpdateUI.Add(*this, [this] {
        if (IsActiveAndEnabled()) UpdateUI();
    });
    // Raised when the player has bought the golden ticket, and has closed the popup that shows it. Each golden reward then opens
    // its own lock. The page plays the sound, so that it is only heard once.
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

// Called when the page of the city pass opens. The stages lie along a path, which is lit as far as the player has come. At first,
// the page looks as the player last saw it. BattlePassAnimationControl then lights up the part that is new.
void PopupBattlePassPage::ShowStages() {
    const int stageCount = GetPass().GetBPMaxLevel() + 1;   // levels start at 0
    const bool hasOtherStageCount = static_cast<int>(rewardsList.size()) != stageCount;   // than the last city pass
    if (hasOtherStageCount) Build();
    UpdateUI();
    railWayBackground->SetHeight(static_cast<float>(stageCount) * BackgroundSlotHeight - railwayProgressOffset);
    SetRailWayHeight(GetRailWayHeight(GetPass().GetLevelSeenOnPage(), GetPass().GetPointsSeenOnPage()));
    animationControl->SetRewardsList(rewardsList);
    // Runs on the manager of the city pass, because the page isn't active yet.
    Commands::RunOn(ScrollDownToLevel(GetPass().GetLevelSeenOnPage(), openingScrollSeconds), GetPass());
}

// Creates a row for each stage of the city pass. Removes the rows of the last pass, which had another number of stages.
void PopupBattlePassPage::Build() {
    for (const auto& row : rewardsList) row->GetObject().Destroy();
    for (const auto& background : rewardbackgroundList) background->GetObject().Destroy();
    rewardsList.clear();
    rewardbackgroundList.clear();

    const int lastLevel = GetPass().GetBPMaxLevel();
    for (int level = 0; level <= lastLevel; ++level) {
        const auto& ownTemplate = level == lastLevel ? lastStageTemplate : stageTemplate;
        BPStageUI& stage = CreateInRow(level, ownTemplate, *rewardsParentTrans);
        rewardsList.push_back(&stage);
        rewardbackgroundList.push_back(&CreateInRow(level, backgroundTemplate, *backgroundParentTrans));
        stage.InitUI(level, *this);
    }
    // Below the last stage is an empty row. Its background is higher than the row, because the player can scroll a bit too far.
    const int lastRow = lastLevel + 1;
    BPBackground& emptyRow = CreateInRow(lastRow, backgroundTemplate, *backgroundParentTrans);
    rewardbackgroundList.push_back(&emptyRow);
    constexpr BPBackground::Look plain;   // no highlight, and no lines between rows
    emptyRow.Show(plain);
    emptyRow.AddHeight(overscrollHeight);
    scrollView->content->SetHeight(BackgroundSlotHeight * static_cast<float>(lastRow + 1));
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

// The city pass has a row for each stage. A path leads down through all rows, and is lit as far as the player has come. Returns the
// length of the lit part for a player who has reached stage `level`, and has won `point` points since then.
float PopupBattlePassPage::GetRailWayHeight(int level, int point) const {
    const int lastLevel = GetPass().GetBPMaxLevel();
    const int litRows = std::min(level, lastLevel) + 1;   // levels start at 0, and the row of the reached stage is lit, too
    float shareOfNextRow = 0;
    if (level < lastLevel) {
        const int pointsToNextStage = GetPass().GetPointsRequired(level);
        shareOfNextRow = pointsToNextStage >= 1 ? static_cast<float>(point) / static_cast<float>(pointsToNextStage) : 1;
    }
    // The icon of a stage is in the middle of its row. So if the player has just reached a stage, the light has to end there, and
    // not at the lower edge of the row.
    return (shareOfNextRow + static_cast<float>(litRows)) * BackgroundSlotHeight - railwayProgressOffset;
}

// Scrolls the page of the city pass to a stage. If the page is just opening, waits until the player can see it.
CommandEnumerator PopupBattlePassPage::ScrollDownToLevel(int toLevel, double scrollTime) {
    const Engine::Handle self(this);   // null if the game quits meanwhile
    co_yield Commands::WaitWhile([self] { return self && !self->GetObject().IsActive(); });
    co_yield Commands::WaitForFrames(1);
    if (!self || rewardsList.empty()) co_return;
    const int lastLevel = GetPass().GetBPMaxLevel();
    const int target = std::clamp(toLevel, 0, lastLevel);
    const float shareOfWay = static_cast<float>(target) / static_cast<float>(std::max(lastLevel, 1));
    const float end = 1 - shareOfWay;   // the scroll view's position is 1 at the top, and 0 at the bottom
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
    data.onSeen = [leave] {   // if the player declines the ticket, the page disappears together with the offer
        if (!GetPass().IsGolden()) leave();
    };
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
