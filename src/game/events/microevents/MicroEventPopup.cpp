#include "game/events/microevents/MicroEventPopup.h"

#include <algorithm>

#include "engine/scene/Fields.h"
#include "game/events/MicroEventsManager.h"
#include "game/events/microevents/PopupMicroEventPreview.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

void MicroEventPopup::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, timerText, meter, stepObject, stepValueText, stepText, rewardText, rewardObject, bundleBox, composition,
                bundleGroupAnchor);
}

// Shows how much time is left until the event ends.
void MicroEventPopup::OnUpdate() {
    if (!end) return;
    // After the end of the event, the popup can still be open for a reward that the player hasn't collected.
    const auto left = *end - Engine::Clock::GetUtc();
    if (left.count() <= 0) return timerText->SetText(Translate("generic_ended"));
    const std::string timeLeft = Extension::DateTimeExtension::AsRemainingTimeString(left, /*includeSeconds=*/true);
    timerText->SetText(Translate("events_timeLeft", timeLeft));
}

std::string MicroEventPopup::GetLocaText(const std::string& tag, int target) const {
    return tag.empty() ? tag : Translate(tag, GetShownAmount(target));
}

void MicroEventPopup::ShowStep(int step, int totalSteps) {
    MicroEventsManager::FillStep(*stepValueText, step, totalSteps);
    stepText->SetText(Translate("mc_step"));
    stepObject->SetActive(totalSteps > 1);
}

// Payments are counted in cents, but shown in dollars.
int MicroEventPopup::GetShownAmount(int amount) const {
    return config->goal && config->goal->goal == MicroEvent::Goal::PayDollar ? amount / 100 : amount;
}

void MicroEventPopup::ShowMeter(int progress, int target) {
    meter->UpdateProgress(GetShownAmount(std::min(progress, target)), GetShownAmount(target));
}

CommandLibrary::CommandDelegate MicroEventPopup::AnimateMeter(int progress) {
    return meter->AnimateProgress(std::min(GetShownAmount(progress), meter->maxValue));
}

// The popup introduces a small task. Shows what the player gets for completing it. If `newReward` is empty, hides this part.
void MicroEventPopup::ShowReward(const std::optional<Bundle>& newReward) {
    reward = newReward;
    if (bundleGroup) bundleGroup->GetObject().DestroyImmediately();   // the picture of the last reward
    bundleGroup = nullptr;
    rewardObject->SetActive(reward.has_value());
    const bool hasTexts = !config->textTopTag.empty();   // some tasks are only explained by a picture, without any text
    rewardText->GetObject().SetActive(reward && hasTexts);
    rewardText->SetText(Translate("mc_reward"));
    if (!reward) return;
    // Several goods are in a gift box. The player can tap the box to see them.
    const bool isBox = reward->GetNumberOfDifferentGoods() != 1;
    bundleBox->SetActive(isBox);
    if (!isBox) bundleGroup = &composition->Show(*reward, *bundleGroupAnchor);
}

void MicroEventPopup::ShowPreview() {
    if (reward) PopupMicroEventPreview::Open(*reward);
}

}  // namespace Corvex::Zuzivaz
