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

CommandEnumerator CollectGoal(MicroEventsManager::Item item) {
    co_yield Commands::WaitWhile([] { return PopupManager::IsClosing(); });
    co_yield Commands::WaitForFrames(1);
    co_yield DataFramework::Get<TriggerManager>()->GetMicroEventsManager().ShowCompleteGoal(item, true);
}

bool IsBlank(const std::string& text) { return text.find_first_not_of(' ') == text.npos; }

}  // namespace

void PopupMicroEvent::Describe(Engine::Fields& fields) {
    MicroEventPopup::Describe(fields);
    AUTHORED(fields, popupImage, banner, topText, bottomText, introText, okText, collectButton, okButton, claimedButton,
             letsGoButton, closeButton, infoButton, boxButton, introPlaceA, introPlaceB, frame, goalHeight, introHeight);
}

void PopupMicroEvent::OnCreate() {
    MicroEventPopup::OnCreate();
    collectButton->clicked.Add(this, &PopupMicroEvent::Collect);
    okButton->clicked.Add(this, &PopupMicroEvent::OnOkButtonClicked);
    letsGoButton->clicked.Add(this, &PopupMicroEvent::OnOkButtonClicked);
    claimedButton->clicked.Add(this, &PopupMicroEvent::AfterClaim);
    infoButton->clicked.Add(this, &PopupMicroEvent::InfoButtonClicked);
    boxButton->clicked.Add(*this, [this] { ShowPreview(); });
}

void PopupMicroEvent::UpdatePopup(const PopupData& newData) {
    data = Expect<MicroEventPopupData>(newData);
    if (!data) return;
    progress.Stop();
    config = data->config;
    ShowArt();
    Begin();
    end = Extension::Int64Extension::ToValidDateTime(data->setting->GetEndTimestamp(*config), false);
    ShowStep(data->setting->GetStep(), config->goal && !HasV4Layout() ? data->setting->GetTotalSteps() : 0);
    ShowLayout();
    ShowAllTexts();
    if (config->goal) ShowGoal();
}

void PopupMicroEvent::ShowArt() {
    const MicroEventAddressable art(config->GetSkin(*data->setting));
    ShowSkinPicture(popupImage, art.GetEventPopupSpriteAddress());
}

void PopupMicroEvent::Begin() {
    MicroEventSetting& setting = *data->setting;
    if (!setting.IsRunning()) {
        Assertions::Assert::IsTrue(setting.IsAvailable(), config->id + " is shown before it is available");
        setting.Activate(*config, data->reason, "NewMicroEvent");
        SegmentationSetting& facts = GetPlayer().GetSettings().GetSegmentation();
        facts.UpdateActivatedME(config->id);
        facts.UpdateActivatedME(config->numericId);
        if (config->isChained) facts.RemoveChainedME(config->id);
    }
    setting.UpdatePopupCooldown(*config, data->reason);
    UpdatableContents<MicroEvent>::RefreshAll();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireTriggerConfigurableSeen(
        LiveOpsReports::Describe(*config, setting, data->reason));
}

void PopupMicroEvent::ShowLayout() {
    const bool isV4 = HasV4Layout(), hasGoal = config->goal.has_value();
    closeButton->GetObject().SetActive(config->popupLink != PopupLink::None);
    meter->GetObject().SetActive(hasGoal && !isV4 && data->setting->GetTarget() >= 1 && !config->hideProgressBar);
    banner->SetActive(hasGoal);
    bottomText->GetObject().SetActive(hasGoal && !isV4);
    introText->GetObject().SetActive(!hasGoal || isV4);
    frame->SetHeight(!hasGoal || isV4 ? introHeight : goalHeight);
    const auto& place = isV4 ? introPlaceB : introPlaceA;
    introText->GetTransform().SetAnchoredPosition(place->GetAnchoredPosition());
    introText->GetTransform().SetSizeDelta(place->GetSizeDelta());
    letsGoButton->GetObject().SetActive(isV4);
    okButton->GetObject().SetActive(!isV4);
    collectButton->GetObject().SetActive(false);
    claimedButton->GetObject().SetActive(false);
    infoButton->GetObject().SetActive(!MicroEventsManager::GetInfoAddress(*config).empty());
    const bool showsReward = hasGoal && !isV4 && !config->hideBundlePreview;
    ShowReward(showsReward ? data->setting->GetReward(*config) : std::nullopt);
}

void PopupMicroEvent::ShowAllTexts() {
    const int target = data->setting->GetTarget();
    topText->SetText(GetLocaText(config->textTopTag, target));
    bottomText->SetText(GetLocaText(config->textBottomTag, target));
    introText->SetText(GetLocaText(HasV4Layout() ? config->textBottomTag : config->textTopTag, target));
    okText->SetText(Translate(IsBlank(config->buttonTag) ? "button_ok" : config->buttonTag));
}

// Starts with the progress that the player has seen before. ShowProgress() then counts up to the current progress.
void PopupMicroEvent::ShowGoal() {
    MicroEventSetting& setting = *data->setting;
    if (setting.ReachedTarget()) okButton->GetObject().SetActive(false);
    ShowMeter(setting.GetLastSeenProgress().GetValue(), setting.GetTarget());
    setting.GetLastSeenProgress().SetValue(setting.GetProgressToTarget());
}

void PopupMicroEvent::OnFadedIn() {
    if (config && config->goal) progress = Commands::RunOn(ShowProgress(), *this);
}

CommandEnumerator PopupMicroEvent::ShowProgress() {
    const MicroEventSetting& setting = *data->setting;
    if (setting.ReachedTarget() || meter->currentValue < meter->maxValue) {
        co_yield AnimateMeter(setting.GetProgressToTarget());
        if (setting.ReachedTarget()) co_yield Commands::WaitForSeconds(0.5);
    }
    EnableClaimButtons();
}

void PopupMicroEvent::EnableClaimButtons() {
    const MicroEventSetting& setting = *data->setting;
    if (!setting.ReachedTarget()) return;
    if (!setting.GetRewardClaimed()) return Collect();
    claimedButton->GetObject().SetActive(true);
    closeButton->GetObject().SetActive(true);
}

void PopupMicroEvent::Collect() {
    const MicroEventsManager::Item item(config, data->setting);
    ClosePU();
    Commands::RunOn(CollectGoal(item), PopupManager::GetInstance());
}

void PopupMicroEvent::OnOkButtonClicked() {
    if (!config) return;
    if (!config->goal) data->setting->GetInteracted().SetValue(true);
    ClosePU();
}

void PopupMicroEvent::AfterClaim() {
    ClosePU();
    if (const auto leave = std::exchange(data->forceEndAction, nullptr)) leave();
}

void PopupMicroEvent::InfoButtonClicked() {
    MicroEventInfoPopupData info;
    info.config = config;
    PopupManager::GetInstance().ShowPU<PopupMicroEventInfo>(Popup::OpenFlags::None, info);
}

void PopupMicroEvent::OnUpdate() {
    MicroEventPopup::OnUpdate();
    if (!end || Engine::Clock::GetUtc() < *end || data->setting->ReachedTarget()) return;
    end = {};   // prevents the popup from closing a second time
    ClosePU();
}

}  // namespace Corvex::Zuzivaz
