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

// When the player has opened a gift box, another box may appear in its place. This box opens if the player watches a video.
// The configuration of the event AdStreak says how often this can be repeated.
class VideoGifts : public RewardedAdLoadingBehaviour {
public:
    void Prepare();   // call this after a won level
    void TryToOffer();
    void End();     // no more boxes appear after this call

    void Describe(Engine::Fields& fields) override;

protected:
    void HandleLoadingChange(RewardedAdLaodingState state) override;
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override;
    void OnAdError() override;
    void OnDisable() override;

private:
    bool IsDue() const;
    bool IsFirstVideoDue() const;
    void CreateVideoBox(Engine::Vector2 position);
    CommandLibrary::CommandEnumerator ReplaceWithVideoBox(Engine::Handle<GiftBox> openBox);
    void Watch();
    void LockButtons(bool isLocked);

    Engine::Handle<WinPUGiftSection> gifts;

    std::shared_ptr<const AdStreak> videoEvent;   // null if there are no boxes for videos
    int maxBoxes = 0, openedVideoBoxes = 0;       // how many boxes the player can open with videos, and how many they have opened
    Engine::Handle<GiftBox> videoBox;         // the box that waits for a video, or the last one that was opened
    bool isVideoBoxClosed = false;            // true while videoBox waits for the player to watch a video
    Engine::RunningRoutine replacement;       // replaces an open box with the next one
    std::string bundleId;                     // the content of videoBox
    GiftData earnedGift;                      // already granted, but not shown yet
    CommandLibrary::Token hiddenGold;         // as long as this token exists, the displayed balance doesn't include the gold
};

}  // namespace Corvex::Zuzivaz
