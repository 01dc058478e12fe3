#include "game/events/microevents/PopupMicroEvent.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/EventAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/PopupMicroEventInfo.h"
#include "game/events/offers/IUpdatableContent.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/LiveOpsReports.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupMicroEvent)

namespace {

// Grants the reward of a goal, and shows it when the event's popup has closed.
CommandEnumerator ShowCollectedReward(MicroEventsManager::Item item) {
    co_yield Commands::WaitWhile([] { return PopupManager::IsClosing(); });
    co_yield Commands::WaitForFrames(1);
    co_yield DataFramework::Get<TriggerManager>()->GetMicroEventsManager().ShowCompleteGoal(item, /*hasPlayerAsked=*/true);
}

bool IsBlank(const std::string& text) { return text.find_first_not_of(' ') == text.npos; }

}  // namespace

void PopupMicroEvent::Describe(Engine::Fields& fields) {
    MicroEventPopup::Describe(fields);
    AUTHORED(fields, popupImage, banner, topText, bottomText, introText, okText, collectButton, okButton, claimedButton,
             letsGoButton, closeButton, infoButton, boxButton, introPlace, simpleIntroPlace, frame, goalHeight, introHeight);
}

void PopupMicroEvent::OnCreate() {
    MicroEventPopup::OnCreate();
    collectButton->clicked.Add(this, &PopupMicroEvent::Collect);
    okButton->clicked.Add(this, &PopupMicroEvent::OnOkButtonClicked);
    letsGoButton->clicked.Add(this, &PopupMicroEvent::OnOkButtonClicked);
    claimedButton->clicked.Add(this, &PopupMicroEvent::EndEvent);
    infoButton->clicked.Add(this, &PopupMicroEvent::InfoButtonClicked);
    boxButton->clicked.Add(*this, [this] { ShowPreview(); });
}

// Introduces a small task or a discount when it starts, and shows the player's progress later. The event starts when this popup
// opens for the first time. A task can be a step in a chain of tasks.
void PopupMicroEvent::UpdatePopup(const PopupData& newData) {
    data = Expect<MicroEventPopupData>(newData);
    if (!data) return;
    progressAnimation.Stop();
    config = data->config;
    ShowArt();
    ActivateEvent();
    end = Extension::Int64Extension::ToValidDateTime(data->setting->GetEndTimestamp(*config), /*asLocal=*/false);
    const bool canShowSteps = config->goal && !HasSimpleLayout();
    ShowStep(data->setting->GetStep(), canShowSteps ? data->setting->GetTotalSteps() : 0);
    ShowLayout();
    ShowAllTexts();
    if (config->goal) ShowGoal();
}

void PopupMicroEvent::ShowArt() {
    const MicroEventAddressable art(config->GetSkin(*data->setting));
    ShowSkinPicture(popupImage, art.GetEventPopupSpriteAddress());
}

// Starts the event, unless it is already running. Then reports to analytics that the player has seen it.
void PopupMicroEvent::ActivateEvent() {
    MicroEventSetting& setting = *data->setting;
    const Placements placement = data->reason;   // where the popup has opened, for example on the map
    if (!setting.IsRunning()) {
        Assertions::Assert::IsTrue(setting.IsAvailable(), config->id + " is shown before it is available");
        setting.Activate(*config, placement, "NewMicroEvent");
        // The configuration of other events can require that the player has had this one, and uses either of its two IDs.
        SegmentationSetting& segmentation = GetPlayer().GetSettings().GetSegmentation();
        segmentation.UpdateActivatedME(config->id);
        segmentation.UpdateActivatedME(config->numericId);
        if (config->isChained) segmentation.RemoveChainedME(config->id);   // the next run of the chain has to unlock it again
    }
    setting.UpdatePopupCooldown(*config, placement);
    UpdatableContents<MicroEvent>::RefreshAll();   // shows the event's button on the map
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireTriggerConfigurableSeen(
        LiveOpsReports::Describe(*config, setting, placement));
}

// Shows the parts that this event needs. Events with a goal have a meter for the player's progress, and a reward. Other events, and
// those with the simple layout, only have an introduction.
void PopupMicroEvent::ShowLayout() {
    const bool isSimple = HasSimpleLayout(), hasGoal = config->goal.has_value();
    const bool showsGoal = hasGoal && !isSimple;
    // The large button at the bottom closes the popup. Only events that are configured with a link also have a close button at the
    // top.
    closeButton->GetObject().SetActive(config->popupLink != PopupLink::None);
    meter->GetObject().SetActive(showsGoal && data->setting->GetTarget() >= 1 && !config->hideProgressBar);
    banner->SetActive(hasGoal);   // contains the title
    bottomText->GetObject().SetActive(showsGoal);
    introText->GetObject().SetActive(!showsGoal);
    frame->SetHeight(showsGoal ? goalHeight : introHeight);
    const auto& place = isSimple ? simpleIntroPlace : introPlace;
    introText->GetTransform().SetAnchoredPosition(place->GetAnchoredPosition());
    introText->GetTransform().SetSizeDelta(place->GetSizeDelta());
    letsGoButton->GetObject().SetActive(isSimple);
    okButton->GetObject().SetActive(!isSimple);
    collectButton->GetObject().SetActive(false);
    claimedButton->GetObject().SetActive(false);
    infoButton->GetObject().SetActive(!MicroEventsManager::GetInfoAddress(*config).empty());
    const bool showsReward = showsGoal && !config->hideBundlePreview;
    ShowReward(showsReward ? data->setting->GetReward(*config) : std::nullopt);
}

// The texts come from the event's configuration, and can contain the target. The introduction has no text of its own. It uses the
// top text, or the bottom text in the simple layout.
void PopupMicroEvent::ShowAllTexts() {
    const int target = data->setting->GetTarget();
    topText->SetText(GetLocaText(config->textTopTag, target));
    bottomText->SetText(GetLocaText(config->textBottomTag, target));
    introText->SetText(GetLocaText(HasSimpleLayout() ? config->textBottomTag : config->textTopTag, target));
    okText->SetText(Translate(IsBlank(config->buttonTag) ? "button_ok" : config->buttonTag));
}

// Starts with the progress that the player has seen before. ShowProgress() then counts up to the current progress.
void PopupMicroEvent::ShowGoal() {
    MicroEventSetting& setting = *data->setting;
    if (setting.ReachedTarget()) okButton->GetObject().SetActive(false);   // CollectIfReached() then goes on with the reward
    ShowMeter(setting.GetLastSeenProgress().GetValue(), setting.GetTarget());
    setting.GetLastSeenProgress().SetValue(setting.GetProgressToTarget());
}

void PopupMicroEvent::OnFadedIn() {
    if (config && config->goal) progressAnimation = Commands::RunOn(ShowProgress(), *this);
}

// Counts up to the player's current progress. If they have reached the goal, they then get the reward.
CommandEnumerator PopupMicroEvent::ShowProgress() {
    const MicroEventSetting& setting = *data->setting;
    co_yield AnimateMeter(setting.GetProgressToTarget());   // ends at once if the meter already shows this progress
    if (setting.ReachedTarget()) co_yield Commands::WaitForSeconds(0.5);
    CollectIfReached();
}

// Collects the reward if the player has reached the goal. If they already have the reward, they can end the event
// with claimedButton, or just close the popup.
void PopupMicroEvent::CollectIfReached() {
    const MicroEventSetting& setting = *data->setting;
    if (!setting.ReachedTarget()) return;
    if (!setting.GetRewardClaimed()) return Collect();
    claimedButton->GetObject().SetActive(true);
    closeButton->GetObject().SetActive(true);
}

void PopupMicroEvent::Collect() {
    const MicroEventsManager::Item item(config, data->setting);
    ClosePopup();
    Commands::RunOn(ShowCollectedReward(item), PopupManager::GetInstance());
}

void PopupMicroEvent::OnOkButtonClicked() {
    if (!config) return;
    if (!config->goal) data->setting->GetInteracted().SetValue(true);   // the player has read the message; don't show it again
    ClosePopup();
}

void PopupMicroEvent::EndEvent() {
    ClosePopup();
    const auto endEvent = std::exchange(data->endClaimedEvent, nullptr);   // only once, even if the player taps again
    if (endEvent) endEvent();
}

void PopupMicroEvent::InfoButtonClicked() {
    MicroEventInfoPopupData info;
    info.config = config;
    PopupManager::GetInstance().ShowPopup<PopupMicroEventInfo>(Popup::OpenFlags::None, info);
}

// Closes the popup when the event's time is up, unless the player still has to get the reward.
void PopupMicroEvent::OnUpdate() {
    MicroEventPopup::OnUpdate();
    const bool isOver = end && Engine::Clock::GetUtc() >= *end;
    if (!isOver || data->setting->ReachedTarget()) return;
    end = {};   // prevents the popup from closing a second time
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
