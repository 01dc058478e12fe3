#include "game/play/popups/VideoGifts.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(VideoGifts)

namespace {

constexpr double secondsUntilGoldLeavesBox = 1.5;
constexpr double secondsUntilOpenBoxFades = 1.15, secondsUntilButtonAppears = 0.25;

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

}  // namespace

void VideoGifts::Describe(Engine::Fields& fields) { AUTHORED(fields, gifts); }

// Decides after a won level how many boxes the player can open with videos. That is random, and 0 unless the event AdStreak is
// running.
void VideoGifts::Prepare() {
    videoEvent = DataFramework::Get<EventManager>()->GetAvailableEvent<AdStreak>();
    maxBoxes = 0;
    if (videoEvent) {
        const bool isLongStreak = Engine::Random::Range(0.0f, 1.0f) <= videoEvent->maxStreakProbability;
        maxBoxes = isLongStreak ? videoEvent->maxStreak : videoEvent->minStreak;
    }
    openedVideoBoxes = 0;
    isVideoBoxClosed = false;
    videoBox = nullptr;
}

void VideoGifts::OnDisable() {
    RewardedAdLoadingBehaviour::OnDisable();
    videoEvent = nullptr;
    maxBoxes = 0;
    hiddenGold = nullptr;   // the player's displayed balance now includes this gold, even if the box is still opening
}

// Called once per second, because a video may have been loaded since the last call.
void VideoGifts::HandleLoadingChange(RewardedAdLaodingState state) {
    if (state == RewardedAdLaodingState::Loaded) TryToOffer();
}

// Returns true if the player may open another gift box by watching a video. After a won level, one box is free, and the others cost
// gold. The first video is only for players who have opened the free box, and haven't bought another one.
bool VideoGifts::IsDue() const {
    if (isVideoBoxClosed || openedVideoBoxes >= maxBoxes || !GetConfig().GetAdsConfiguration().IsFreeGiftAllowed()) return false;
    const bool isFirstVideo = openedVideoBoxes == 0;
    if (!isFirstVideo) return true;   // the rules below only apply to the first video after a level
    const bool hasOnlyOpenedFreeBox = gifts->GetOpenedCount() == 1;
    if (!hasOnlyOpenedFreeBox) return false;
    // Numbers start at 1 and indices at 0, so this includes the level with the index minLevelIndex.
    const bool isFarEnough = gifts->GetLevelNumberOnMap() > videoEvent->minLevelIndex;
    const std::chrono::seconds cooldown(videoEvent->adCooldownInSeconds);   // so that there isn't a video after each level
    return isFarEnough && GetPlayer().GetConsumables().GetFreeGiftCooldownLeft(cooldown) <= 0;
}

// If the player may open another gift box by watching a video, and a video is ready, this box replaces the one that they have
// opened last.
void VideoGifts::TryToOffer() {
    const auto& ad = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    if (!IsDue() || gifts->IsBusy() || !ad.AllowShow() || !ad.IsLoaded()) return;
    isVideoBoxClosed = true;
    const auto freeBox = gifts->GetFirstOpened(), lastVideoBox = videoBox;
    const auto boxToReplace = openedVideoBoxes == 0 ? freeBox : lastVideoBox;
    replacement = Commands::RunOn(ReplaceWithVideoBox(boxToReplace), *this);
}

void VideoGifts::End() {
    maxBoxes = 0;
    replacement.Stop();
}

// Replaces an open gift box with a closed one, which opens if the player watches a video. The event has a list with the content and
// the look of the first video box after a level, of the second, and so on. If the list is too short, its last entry is used again.
CommandEnumerator VideoGifts::ReplaceWithVideoBox(Engine::Handle<GiftBox> openBox) {
    const auto& definitions = videoEvent->streaks;
    const auto* definition =
        definitions.empty() ? nullptr : &definitions[std::min<std::size_t>(openedVideoBoxes, definitions.size() - 1)];
    const bool definesContent = definition && !definition->bundleId.empty();
    bundleId = definesContent ? definition->bundleId : GetConfig().GetUI().adGift;
    videoBox = gifts->AddBox(openBox->GetTransform().GetAnchoredPosition());   // new boxes are invisible
    videoBox->SetGiftType(definition ? definition->giftType.value_or(GiftType::LevelWonFree) : GiftType::LevelWonFree);
    videoBox->EnableAdMode();
    videoBox->GetButton()->clicked.Add(this, &VideoGifts::Watch);
    videoBox->GetOpenButton()->clicked.Add(this, &VideoGifts::Watch);
    videoBox->GetOpenButton()->GetObject().SetActive(false);

    co_yield Commands::WaitForSeconds(secondsUntilOpenBoxFades);
    openBox->Clean();
    co_yield Commands::AlphaTo(openBox->GetCanvasGroup(), 0, 0.7);
    openBox->GetObject().SetActive(false);
    videoBox->GetObject().SetActive(true);
    co_yield Commands::PlayAudio(SoundEffectType::GiftFallDown, /*pitch=*/1, /*index=*/0, /*volume=*/0.6f);
    co_yield Commands::WaitForSeconds(secondsUntilButtonAppears);
    videoBox->GetOpenButton()->GetObject().SetActive(true);
    ReportButtonShown(AdPlacement::InGame, RewardedVideoType::FreeGift);   // for analytics
}

// --- Watching a video

// Starts the video when the player taps the box or its button. They can't tap anything else in the popup until it is over.
void VideoGifts::Watch() {
    if (!isVideoBoxClosed || IsShowingAd()) return;
    const auto& videoButton = videoBox->GetOpenButton();   // on other boxes, this button costs gold
    if (!videoButton->GetObject().IsActiveSelf()) return;   // the box is still falling in, or its video is about to start
    SetBusy(true);
    ReportButtonClick(AdPlacement::InGame, RewardedVideoType::FreeGift);
    StartAd(RewardedVideoType::FreeGift);
}

void VideoGifts::SetBusy(bool isBusy) {
    if (!videoBox) return;
    videoBox->GetOpenButton()->GetObject().SetActive(!isBusy);
    gifts->SetButtonsInteractable(!isBusy);
}

void VideoGifts::OnAdError() { SetBusy(false); }

// Called as soon as the player has watched enough of the video, but before it closes. Gives the player the content of the box. The
// box opens later, in OnAdFinished(), and the gold in it isn't part of the displayed balance until then.
void VideoGifts::OnRewarded() {
    // The player must wait before the first video of another level, but not between the videos after the same level.
    const bool isFirstVideo = openedVideoBoxes == 0;
    if (isFirstVideo) GetPlayer().GetConsumables().SetFreeGiftCooldownSeconds(videoEvent->adCooldownInSeconds);
    earnedGift = gifts->GrantVideoGift(bundleId);
    hiddenGold = GetPlayer().GetConsumables().HideFromCounters(GoodType::Gold, earnedGift.goods[GoodType::Gold]);
}

// Opens the box after the video. The player already owns the content. But the displayed balance only includes the gold when it has
// flown out of the box.
void VideoGifts::OnAdFinished(bool rewarded) {
    if (!rewarded) return SetBusy(false);   // the box stays closed, and the player can start the video again
    ++openedVideoBoxes;
    isVideoBoxClosed = false;
    gifts->ShowGifts(*videoBox, std::exchange(earnedGift, {}));   // enables the buttons when the box is open
    Commands::RunOn(Commands::Delayed(secondsUntilGoldLeavesBox, [this] { hiddenGold = nullptr; }), *this);
}

}  // namespace Corvex::Zuzivaz
