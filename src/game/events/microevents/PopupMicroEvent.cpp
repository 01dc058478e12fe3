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
#include "game/state/trees/UserProgress.h"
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
    LIST_FIELDS(fields, popupImage, banner, topText, bottomText, introText, okText, collectButton, okButton, claimedButton,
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

// Prepares a popup that introduces a small event, which is a task or a discount. Later, the same popup shows the player's progress.
// Tasks can form a chain. The popup then also shows which step of the chain this is.
void PopupMicroEvent::UpdatePopup(const PopupData& newData) {
    data = Expect<MicroEventPopupData>(newData);
    if (!data) return;
    progressAnimation.Stop();
    config = data->config;
    ShowArt();
    ActivateEvent();   // starts the event, so its end is known after this line
    end = Extension::Int64Extension::ToValidDateTime(data->setting->GetEndTimestamp(*config), /*asLocal=*/false);
    const bool canShowStep = config->goal && !HasSimpleLayout();
    const int totalSteps = canShowStep ? data->setting->GetTotalSteps() : 0;   // with 0, the popup shows no step
    ShowStep(data->setting->GetStep(), totalSteps);
    ShowLayout();
    ShowAllTexts();
    if (config->goal) ShowGoal();
}

void PopupMicroEvent::ShowArt() {
    const MicroEventAddressable art(config->GetSkin(*data->setting));
    ShowSkinPicture(popupImage, art.GetEventPopupSpriteAddress());
}

// The popup introduces a small event, which is a task or a discount. The event starts when the popup opens for the first time.
void PopupMicroEvent::ActivateEvent() {
    MicroEventSetting& setting = *data->setting;
    const Placements placement = data->reason;   // the part of the game in which the popup has opened, for example the map
    if (!setting.IsRunning()) StartEvent();
    setting.UpdatePopupCooldown(*config, placement);   // starts the pause before the popup can open again
    UpdatableContents<MicroEvent>::RefreshAll();       // shows the event's button on the map
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireTriggerConfigurableSeen(
        LiveOpsReports::Describe(*config, setting, placement));
}

// Starts the event, and saves that the player has had it. The configuration can use that to select players for other events, and
// names this one by either of its two IDs.
void PopupMicroEvent::StartEvent() {
    Assertions::Assert::IsTrue(data->setting->IsAvailable(), config->id + " is shown before it is available");
    data->setting->Activate(*config, /*placement=*/data->reason, "NewMicroEvent");
    SegmentationSetting& history = GetPlayer().GetSettings().GetSegmentation();
    history.UpdateActivatedME(config->id);
    history.UpdateActivatedME(config->numericId);
    // Events can form a chain, in which each event unlocks the next. Locks this one, so that it must be unlocked again next time.
    if (config->isChained) history.RemoveChainedME(config->id);
}

// The popup introduces a small event, which is a task or a discount. Tasks have a meter for the player's progress, and a reward.
// Discounts only have an introduction. So do tasks in which the player collects fireflies (`isSimple`), because the map shows their
// progress and reward.
void PopupMicroEvent::ShowLayout() {
    const bool isTask = config->goal.has_value(), isSimple = HasSimpleLayout();
    const bool showsProgress = isTask && !isSimple;
    // Most popups only have the button at the bottom. If the configuration contains a link to another page, such as the shop, the
    // popup also has a small close button.
    closeButton->GetObject().SetActive(config->popupLink != PopupLink::None);
    meter->GetObject().SetActive(showsProgress && data->setting->GetTarget() >= 1 && !config->hideProgressBar);
    banner->SetActive(isTask);   // contains the title, which discounts don't have
    bottomText->GetObject().SetActive(showsProgress);
    introText->GetObject().SetActive(!showsProgress);
    frame->SetHeight(showsProgress ? goalHeight : introHeight);
    const auto& place = isSimple ? simpleIntroPlace : introPlace;
    introText->GetTransform().SetAnchoredPosition(place->GetAnchoredPosition());
    introText->GetTransform().SetSizeDelta(place->GetSizeDelta());
    ShowButtons();
    const bool showsReward = showsProgress && !config->hideBundlePreview;
    ShowReward(showsReward ? data->setting->GetReward(*config) : std::nullopt);
}

// At the bottom, the popup has one large button, which closes it. Tasks to collect fireflies have a special one ("Let's go").
void PopupMicroEvent::ShowButtons() {
    const bool isFireflyTask = HasSimpleLayout();
    letsGoButton->GetObject().SetActive(isFireflyTask);
    okButton->GetObject().SetActive(!isFireflyTask);
    collectButton->GetObject().SetActive(false);
    claimedButton->GetObject().SetActive(false);   // appears later if the player already has the reward
    const bool hasInfoPage = !MicroEventsManager::GetInfoAddress(*config).empty();
    infoButton->GetObject().SetActive(hasInfoPage && !CountsLevelsAsSouvenirs());   // the page tells the player to find souvenirs
}

// Some tasks are to collect souvenirs. Players at the Lantern Festival, which follows the last city, already have all of them. So
// each gift that they get for a level counts as a souvenir, and the popup only asks them to win levels.
bool PopupMicroEvent::CountsLevelsAsSouvenirs() const {
    const bool isForSouvenirs = config->goal && config->goal->goal == MicroEvent::Goal::EarnSouvenirs;
    return isForSouvenirs && GetPlayer().GetProgress().GetEOCWorld().GetUnlocked();
}

// The popup of a task has a title (`topText`) and an explanation (`bottomText`), which can mention the target. Two kinds of popups
// have a larger text instead (`introText`). It replaces the explanation in the simple layout, and the title of discounts.
void PopupMicroEvent::ShowAllTexts() {
    const int target = data->setting->GetTarget();
    topText->SetText(GetLocaText(config->textTopTag, target));
    bottomText->SetText(GetLocaText(CountsLevelsAsSouvenirs() ? "challenge_wins" : config->textBottomTag, target));
    introText->SetText(GetLocaText(HasSimpleLayout() ? config->textBottomTag : config->textTopTag, target));
    okText->SetText(Translate(IsBlank(config->buttonTag) ? "button_ok" : config->buttonTag));
}

// Starts with the progress that the player has seen before. ShowProgress() then counts up to the current progress.
void PopupMicroEvent::ShowGoal() {
    MicroEventSetting& setting = *data->setting;
    if (setting.ReachedTarget()) okButton->GetObject().SetActive(false);   // CollectIfReached() then goes on with the reward
    ShowMeter(setting.GetLastSeenProgress().GetValue(), setting.GetTarget());
    setting.GetLastSeenProgress().SetValue(setting.GetProgressToTarget());   // the meter itself still has the old progress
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

// The popup shows the player's progress in a small task. If they have completed it, they get the reward now.
void PopupMicroEvent::CollectIfReached() {
    const MicroEventSetting& setting = *data->setting;
    const bool isComplete = setting.ReachedTarget();
    if (!isComplete) return;
    const bool hasReward = setting.GetRewardClaimed();
    if (!hasReward) {
        Collect();
        return;
    }
    claimedButton->GetObject().SetActive(true);   // ends the event
    closeButton->GetObject().SetActive(true);     // only closes the popup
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
