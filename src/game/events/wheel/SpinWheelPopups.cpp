#include "game/events/wheel/SpinWheelPopups.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupSpinWheelNeedStars)
REGISTER_COMPONENT(PopupSpinWheelRespin)
REGISTER_COMPONENT(PopupSpinWheelSkipGolden)
REGISTER_COMPONENT(PopupSpinWheelRewardsAnimation)
REGISTER_COMPONENT(SpinWheelHelpPU)

namespace {

constexpr double timeToLeaveTheWedge = 0.9;

void Report(const char* step) { GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>().ReportStep(step); }

}  // namespace

// --- PopupSpinWheelNeedStars

void PopupSpinWheelNeedStars::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, content, playButton);
}

void PopupSpinWheelNeedStars::OnCreate() {
    PopupBase::OnCreate();
    playButton->clicked.Add(this, &PopupSpinWheelNeedStars::OnClickPlay);
}

void PopupSpinWheelNeedStars::UpdatePopup(const PopupData& newData) {
    if (const auto data = Expect<SpinWheelNeedStarPUData>(newData)) content->SetText(data->text);
}

void PopupSpinWheelNeedStars::ClosePopup() {
    Report("SpinWheelFreeStarsNeededPopupClose");
    PopupBase::ClosePopup();
}

// Players have to win some stars in levels before they can spin the wheel. This popup tells them so. Called when they tap its
// "play" button, which leads to their next level.
void PopupSpinWheelNeedStars::OnClickPlay() {
    Close([] {
        // PlayCurrentLevel() returns false if the next level is in another city than the one on the map. The player then comes to
        // the map without a popup.
        const bool isLevelOffered = PopupManager::GetInstance().PlayCurrentLevel();
        Report(isLevelOffered ? "SpinWheelFreeStarsNeededPopupPlay" : "SpinWheelFreeStarsNeededPopupClose");
    });
}

// --- SpinWheelChoice

void SpinWheelChoice::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, playButton, closeButton);
}

// This popup asks the player something, for example whether they want to spin again. Its data contains a function for each of the
// two answers. Choose() calls this function, and closes the popup.
void SpinWheelChoice::OnCreate() {
    PopupBase::OnCreate();
    playButton->clicked.Add(*this, [this] { Choose(&SpinWheelChoiceData::onClickPlay); });
    closeButton->clicked.Add(*this, [this] { Choose(&SpinWheelChoiceData::onClickClose); });
    onBackButton = [this] { Choose(&SpinWheelChoiceData::onClickClose); };
}

void SpinWheelChoice::UpdatePopup(const PopupData& newData) { data = Expect<SpinWheelChoiceData>(newData); }

// Calls the function for the button that the player has tapped, and closes the popup. Only the first tap counts.
void SpinWheelChoice::Choose(std::function<void()> SpinWheelChoiceData::* callback) {
    const auto firstChoice = std::exchange(data, nullptr);
    if (firstChoice && (*firstChoice).*callback) ((*firstChoice).*callback)();
    PopupBase::ClosePopup();
}

// --- PopupSpinWheelRespin

void PopupSpinWheelRespin::Describe(Engine::Fields& fields) {
    SpinWheelChoice::Describe(fields);
    LIST_FIELDS(fields, prize);
}

// Shows the prize that the player would lose if they spin again.
void PopupSpinWheelRespin::UpdatePopup(const PopupData& newData) {
    SpinWheelChoice::UpdatePopup(newData);
    const auto data = Expect<PopupSpinWheelRespinData>(newData);
    const bool hasGood = data && !data->prize.goods.empty();
    prize->GetObject().SetActive(hasGood);
    if (!hasGood) return;
    const auto& [type, amount] = *data->prize.goods.begin();   // the wheel also shows only the first good
    prize->CreateReward(type, amount);
}

// --- PopupSpinWheelRewardsAnimation

// The sounds of the flight come from the popup of the wheel.
void PopupSpinWheelRewardsAnimation::UpdatePopup(const PopupData& newData) {
    PopupRewardsFly::UpdatePopup(newData);
    data = Expect<PopupSpinWheelRewardsAnimationData>(newData);
    if (!data) return;
    flySound = data->flySound;
    landSound = data->landSound;
    countSound = data->countSound;
}

// Called when the popup is visible. Shows how the prize rises from the wheel, and then flies to the counters at the top of the
// screen.
void PopupSpinWheelRewardsAnimation::OnFadedIn() {
    if (!data) return PopupRewardsFly::OnFadedIn();
    // A highlighted copy covers the winning wedge, and both show the prize. It only rises from the copy, and fades out below.
    if (data->rewardWedge) data->rewardWedge->FadeOutReward();
    if (data->highlightWedge) data->highlightWedge->FlyAwayReward();
    Commands::RunOn(Commands::Delayed(timeToLeaveTheWedge, [this] { PopupRewardsFly::OnFadedIn(); }), *this);
}

// --- SpinWheelHelpPU

void SpinWheelHelpPU::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, pages);
}

void SpinWheelHelpPU::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(pages);
}

void SpinWheelHelpPU::UpdatePopup(const PopupData& newData) {
    const auto data = newData.As<SpinWheelHelpData>();
    pages->Init(data ? data->Page : 0);
}

}  // namespace Corvex::Zuzivaz
