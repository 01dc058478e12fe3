#include "game/events/streak/LuckyStreakFrame.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/streak/LuckyStreakRewardSetter.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;

REGISTER_COMPONENT(LuckyStreakFrame)

namespace {

constexpr double secondsUntilPopupIsOpen = 1;
const Engine::Color lockedColor{0.55f, 0.55f, 0.62f, 0.75f};

// Adds an animation to `steps` that shows that the player has won a reward. Its picture gets its colours, and jumps.
void AddRewardAnimation(CommandLibrary::CommandList& steps, const Engine::Handle<Engine::Image>& picture) {
    steps.push_back(Commands::Do([picture] { picture->SetColor({1, 1, 1, 1}); }));
    // The animation goes on if the player closes the popup. There is no sound in that case.
    const auto isVisible = [picture] { return picture->GetObject().IsActive(); };
    steps.push_back(Commands::Condition(isVisible, Commands::PlayAudio(SoundEffectType::LuckyStreak_Reward)));
    steps.push_back(Commands::PlayScaleHighlight(picture, 0.3f, 1.15f));
    steps.push_back(Commands::ScaleTo(picture, 1, 0.1));   // the highlight leaves the picture enlarged
}

}  // namespace

void LuckyStreakFrame::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, availableGO, unavailableGO, unavailableText, bar, rewardImages);
}

// `isAvailable` is false if the level doesn't count for the lucky streak. A text then names the city where the player has to win.
void LuckyStreakFrame::SetIsAvailable(bool isAvailable) {
    availableGO->SetActive(isAvailable);
    unavailableGO->SetActive(!isAvailable);
    if (isAvailable) return;
    const auto* city = GetConfiguration().GetCity(GetPlayer().GetProgress().GetMaxWorld());
    // After the last city, the player is at the Lantern Festival.
    const std::string place = city ? city->GetLocalizedName() : Translate("worldName_EOC");
    unavailableText->SetText(Translate("pu_luckyStreakContainer_warning", place));
}

// Places the pictures of the rewards along the bar. Each reward needs a number of wins in a row. Rewards that the player doesn't
// have yet are grey.
void LuckyStreakFrame::ShowRewards() {
    rewards.clear();
    const LuckyStreak* event = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>().GetCurrentConfig();
    maxStreak = std::max(event ? event->maxStreak : 1, 1);
    for (std::size_t i = 0; i < rewardImages.size(); ++i) {
        const bool hasReward = event && i < event->rankedRewards.size();
        rewardImages[i]->GetObject().SetActive(hasReward);
        if (!hasReward) continue;
        const auto& reward = event->rankedRewards[i];
        if (const auto picture = LuckyStreakRewardSetter::FindPicture(reward.booster)) rewardImages[i]->SetSprite(picture);
        rewardImages[i]->SetColor(reward.requiredWins <= luckyStreakLevel ? Engine::Color(1, 1, 1, 1) : lockedColor);
        const float shareOfBar = GetFill(reward.requiredWins);
        rewardImages[i]->GetTransform().SetAnchors({shareOfBar, 0.5f}, {shareOfBar, 0.5f});
        rewards.push_back({rewardImages[i], reward.requiredWins});
    }
}

float LuckyStreakFrame::GetFill(int level) const {
    return static_cast<float>(std::clamp(level, 0, maxStreak)) / static_cast<float>(maxStreak);
}

void LuckyStreakFrame::Reset(int level) {
    luckyStreakLevel = level;
    ShowRewards();
    bar->SetFillAmount(GetFill(level));
}

// Players who win several levels in a row get rewards, which are shown along a bar. `level` is the number of wins so far. Fills the
// bar win by win, and lights up the rewards that the player has reached.
void LuckyStreakFrame::PlayIncrease(int level) {
    const int oldLevel = luckyStreakLevel;
    if (level <= oldLevel) return;
    luckyStreakLevel = level;
    CommandLibrary::CommandList steps{Commands::WaitForSeconds(secondsUntilPopupIsOpen)};
    for (int wins = oldLevel + 1; wins <= std::min(level, maxStreak); ++wins) {
        const Ref<float> fill(bar, &Engine::Image::GetFillAmount, &Engine::Image::SetFillAmount);
        steps.push_back(Commands::ChangeTo(fill, GetFill(wins), 0.35, Ease::OutQuad()));
        for (const Reward& reward : rewards) {
            if (reward.requiredWins == wins) AddRewardAnimation(steps, reward.image);
        }
    }
    // Runs on PopupManager, because the popup with this frame isn't active yet.
    Commands::RunOn(Commands::Sequence(std::move(steps)), Popup::PopupManager::GetInstance());
}

}  // namespace Corvex::Zuzivaz
