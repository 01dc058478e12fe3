#pragma once

#include <string>

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/Holders.h"
#include "game/store/page/ShopItemView.h"

namespace Corvex::AnalyticsDataDispatching {
enum class ItemReceivedReason;
}

namespace Corvex::Zuzivaz {

// A free life for watching a video. After each free life, the player has to wait for some time.
class FreeHeart {
public:
    static Bundle GetBundle();
    static bool IsPossible();            // whether the player can get a free life now
    static std::string GetCountdown();   // "The next one in 12:34", or empty if the player needn't wait
    // Grants the life. The visible counter doesn't change until the token is released, because
    // the player couldn't see the change during the video.
    [[nodiscard]] static CommandLibrary::Token Grant(AnalyticsDataDispatching::ItemReceivedReason reason, Bundle bundle);
};

// Offers the free life in the shop, and keeps the shop item up to date.
class FreeHeartAdManager : public RewardedAdLoadingBehaviour {
public:
    void OfferVideo(Purchasable::ShopItemBarView& card, const Bundle& bundle);
    void OnFreeHeartButtonPressed();

    bool IsLocked() const { return !isLoaded || !FreeHeart::IsPossible(); }
    const Engine::Handle<Purchasable::ShopItemBarView>& GetCard() const { return view; }

protected:
    void OnUpdate() override { UpdateCard(); }
    void OnAdError() override;
    void OnRewarded() override;
    void OnAdFinished(bool) override { uncountedLife = nullptr; }
    void HandleLoadingChange(RewardedAdLaodingState state) override { isLoaded = state == RewardedAdLaodingState::Loaded; }

private:
    void UpdateCard();

    Engine::Handle<Purchasable::ShopItemBarView> view;
    Bundle offeredBundle;
    CommandLibrary::Token uncountedLife;   // keeps the new life off the counter until the video is over
    bool isLoaded = false;
};

}  // namespace Corvex::Zuzivaz
