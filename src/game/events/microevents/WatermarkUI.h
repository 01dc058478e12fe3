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

// Shows beside the map how many marks the player has collected from tiles, fireflies for instance, what they will bring, and for
// how long. What it shows may lag behind what is saved: it counts up to that before his eyes, and hands over what a full bar has
// brought. Only its look hides.
class WatermarkUI : public RewardedButton, public IUpdatableContent {
public:
    using Item = MicroEventsManager::Item;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    bool IsActivated() const override { return look->IsActive(); }
    void RefreshContent(bool forced) override;
    void UpdateContent() override;

    CommandEnumerator UpdateProgress(Item item);
    // Fills up from where he saw it last. He has the gift already. Blocks the map.
    CommandEnumerator ShowReward(Item item, Zuzivaz::PopupData gift, int seenProgress);

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::Watermark; }
    int CountRewards(const ProgressStruct& progress) const override;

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

    Engine::Handle<Engine::SceneObject> look;
    Engine::Handle<Engine::Button> button, rewardButton;
    Engine::Handle<Engine::Image> watermarkImage, rewardImage;
    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Zuzivaz::ProgressBarWithText> progressBar;
    Item shown;
    std::int64_t endTimestamp = 0;
    CommandLibrary::Holders updating;   // only one routine counts at a time
};

}  // namespace Corvex
