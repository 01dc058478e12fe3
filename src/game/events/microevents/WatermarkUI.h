#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/events/MicroEventsManager.h"
#include "game/events/offers/IUpdatableContent.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/rewards/RewardedButton.h"
#include "game/widgets/progress/ProgressBar.h"

namespace Corvex {

// Shows next to the map how many watermarks the player has collected, what the reward will be, and how much time is left.
// Watermarks are small pictures on tiles, for example fireflies.
//
// The bar can show less than the saved progress. It then counts up while the player
// is watching, and shows the reward when it is full.
//
// If there is no event, only the child object `look` is hidden, so that this component can still notice new events.
class WatermarkUI : public RewardedButton, public IUpdatableContent {
public:
    using Item = MicroEventsManager::Item;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    bool IsActivated() const override { return look->IsActive(); }
    void RefreshContent(bool forced) override;
    void UpdateContent() override;

    CommandEnumerator UpdateProgress(Item item);
    // Fills the bar, beginning with the progress that the player has already seen, and then shows the reward.
    // The reward has already been granted. The map is locked meanwhile.
    CommandEnumerator ShowReward(Item item, Zuzivaz::PopupData gift, int seenProgress);

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::Watermark; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void Show(const Item& newItem);
    std::optional<Bundle> GetPrize() const;
    void ShowPrize();
    CommandEnumerator CountUp(int value);
    void ShowEmptyBar(const MicroEvent& completedTask);

    Engine::Handle<Engine::SceneObject> look;
    Engine::Handle<Engine::Button> button, rewardButton;
    Engine::Handle<Engine::Image> watermarkImage, rewardImage;
    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Zuzivaz::ProgressBarWithText> progressBar;
    Item shownItem;
    std::int64_t endTimestamp = 0;
    CommandLibrary::Holders animation;   // held while the bar is animated, so that there is only one animation at a time
};

}  // namespace Corvex
