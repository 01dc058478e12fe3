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

// A life for a video, and then none for a while.
class FreeHeart {
public:
    static Bundle GetBundle();
    static bool IsPossible();            // for this player, now
    static std::string GetCountdown();   // "The next one in 12:34", or nothing
    // It is on hold as long as the token is kept: until the video has gone, nobody would see it come.
    [[nodiscard]] static CommandLibrary::Token Grant(AnalyticsDataDispatching::ItemReceivedReason reason, Bundle shown);
};

// Offers it on a card of the shop, which it keeps up to date.
class FreeHeartAdManager : public RewardedAdLoadingBehaviour {
public:
    void Inject(Purchasable::ShopItemBarView& card, const Bundle& bundle);
    void OnFreeHeartButtonPressed();

    bool IsLocked() const { return !isLoaded || !FreeHeart::IsPossible(); }
    const Engine::Handle<Purchasable::ShopItemBarView>& GetCard() const { return view; }

protected:
    void OnUpdate() override;
    void OnAdError() override;
    void OnRewarded() override;
    void OnAdFinished(bool) override { onHold = nullptr; }
    void HandleLoadingChange(RewardedAdLaodingState state) override { isLoaded = state == RewardedAdLaodingState::Loaded; }

private:
    Engine::Handle<Purchasable::ShopItemBarView> view;
    Bundle shown;   // on it
    CommandLibrary::Token onHold;
    bool isLoaded = false;
};

}  // namespace Corvex::Zuzivaz
