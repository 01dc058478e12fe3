#pragma once

#include <memory>

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/popups/rewards/GiftData.h"

namespace Corvex {
struct AdStreak;
}

namespace Corvex::Zuzivaz {

class WinPUGiftSection;

// Once a gift box is open, another one may take its place that opens for a video, and after that perhaps one more: the
// calendar says how many.
class VideoGifts : public RewardedAdLoadingBehaviour {
public:
    void Begin();   // a level was won
    void TryToOffer();

    void Describe(Engine::Fields& fields) override;

protected:
    void HandleLoadingChange(RewardedAdLaodingState state) override;
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override;
    void OnAdError() override;
    void OnDisable() override;

private:
    bool IsDue() const;
    CommandLibrary::CommandEnumerator PutBoxInPlaceOf(Engine::Handle<GiftBox> opened);
    void Watch();
    void SetBusy(bool isBusy);

    Engine::Handle<WinPUGiftSection> gifts;

    std::shared_ptr<const AdStreak> streak;   // none: no boxes
    int longest = 0, opened = 0;              // boxes in this row
    Engine::Handle<GiftBox> box;              // that waits for its video, or was opened last
    bool isWaiting = false;
    std::string bundleId;
    GiftData earned;                          // and not yet shown
    CommandLibrary::Token onHold;             // its gold, which counters leave out until it has come out of the box
};

}  // namespace Corvex::Zuzivaz
