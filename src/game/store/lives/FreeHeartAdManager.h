#pragma once

#include <string>

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/config/records/Bundle.h"
#include "game/store/page/ShopItemView.h"

namespace Corvex::Zuzivaz {

// A life for a video, and then none for a while. It keeps the card that offers it up to date.
class FreeHeartAdManager : public RewardedAdLoadingBehaviour {
public:
    void Inject(Purchasable::ShopItemBarView& card);
    void OnFreeHeartButtonPressed();

    bool IsPossible() const;   // for this player, now
    bool IsLocked() const { return !isLoaded || !IsPossible(); }
    const Engine::Handle<Purchasable::ShopItemBarView>& GetCard() const { return view; }

protected:
    void OnUpdate() override;
    void OnAdFinished(bool rewarded) override;
    void HandleLoadingChange(RewardedAdLaodingState state) override { isLoaded = state == RewardedAdLaodingState::Loaded; }

private:
    static Bundle GetBundle();

    Engine::Handle<Purchasable::ShopItemBarView> view;
    bool isLoaded = false;
};

}  // namespace Corvex::Zuzivaz
