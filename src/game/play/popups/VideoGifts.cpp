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
void VideoGifts::Begin() {
    videoEvent = DataFramework::Get<EventManager>()->GetAvailableEvent<AdStreak>();
    maxBoxes = 0;
    if (videoEvent) {
        const bool isLongStreak = Engine::Random::Range(0.0f, 1.0f) <= videoEvent->maxStreakProbability;
        maxBoxes = isLongStreak ? videoEvent->maxStreak : videoEvent->minStreak;
    }
    openedVideoBoxes = 0;
    isWaitingForVideo = false;
    videoBox = nullptr;
}

void VideoGifts::OnDisable() {
    RewardedAdLoadingBehaviour::OnDisable();
    videoEvent = nullptr;
    maxBoxes = 0;
    goldInBox = nullptr;   // the displayed balance now includes the gold, even if the box is still opening
}

// Called once per second, because a video may have been loaded since the last call.
void VideoGifts::HandleLoadingChange(RewardedAdLaodingState state) {
    if (state == RewardedAdLaodingState::Loaded) TryToOffer();
}

// Returns true if the player may open another box with a video. The first of these boxes follows the free box after a won level,
// unless the player has already bought another box. It doesn't appear after each level, because there is a pause after each first
// box.
bool VideoGifts::IsDue() const {
    if (isWaitingForVideo || openedVideoBoxes >= maxBoxes || !GetConfig().GetAdsConfiguration().IsFreeGiftAllowed()) return false;
    if (openedVideoBoxes > 0) return true;
    if (gifts->GetOpenedCount() != 1) return false;
    // Numbers start at 1 and indices at 0, so this includes the level with the index minLevelIndex.
    const bool isFarEnough = gifts->GetLevelNumberOnMap() > videoEvent->minLevelIndex;
    const std::chrono::seconds pause(videoEvent->adCooldownInSeconds);
    return isFarEnough && GetPlayer().GetConsumables().GetFreeGiftCooldownLeft(pause) <= 0;
}

// Replaces the box that the player has opened last with another one, if they may open that with a video, and a video is ready. At
// first, this is the free box after a won level, and later a box that they have opened with a video.
void VideoGifts::TryToOffer() {
    const auto& ad = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    if (!IsDue() || gifts->IsBusy() || !ad.AllowShow() || !ad.IsLoaded()) return;
    isWaitingForVideo = true;
    const auto openBox = openedVideoBoxes == 0 ? gifts->GetFirstOpened() : videoBox;
    replacement = Commands::RunOn(ReplaceWithVideoBox(openBox), *this);
}

void VideoGifts::End() {
    maxBoxes = 0;
    replacement.Stop();
}

// The configuration says what each box in a row contains, and how it looks. The last entry also counts for all further boxes. The
// open box fades out, and the new one appears in its place. The button that usually costs gold now starts the video.
CommandEnumerator VideoGifts::ReplaceWithVideoBox(Engine::Handle<GiftBox> openBox) {
    const auto& entries = videoEvent->streaks;
    const auto* entry = entries.empty() ? nullptr : &entries[std::min<std::size_t>(openedVideoBoxes, entries.size() - 1)];
    bundleId = entry && !entry->bundleId.empty() ? entry->bundleId : GetConfig().GetUI().adGift;
    videoBox = gifts->AddBox(openBox->GetTransform().GetAnchoredPosition());
    videoBox->SetGiftType(entry ? entry->giftType.value_or(GiftType::LevelWonFree) : GiftType::LevelWonFree);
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
    if (!isWaitingForVideo || IsShowingAd()) return;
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

// Called as soon as the player has earned the gift, before the video closes. The box shows the gift later, in OnAdFinished(). Until
// the gold has left the box, the player's displayed balance doesn't include it.
void VideoGifts::OnRewarded() {
    const bool isFirstVideoBox = openedVideoBoxes == 0;
    if (isFirstVideoBox) GetPlayer().GetConsumables().SetFreeGiftCooldownSeconds(videoEvent->adCooldownInSeconds);
    earnedGift = gifts->GrantVideoGift(bundleId);
    goldInBox = GetPlayer().GetConsumables().HideFromCounters(GoodType::Gold, earnedGift.goods[GoodType::Gold]);
}

// Opens the box after the video. OnRewarded() has already granted the gift, but the player's balance shows its gold only when that
// has left the box.
void VideoGifts::OnAdFinished(bool rewarded) {
    if (!rewarded) return SetBusy(false);
    ++openedVideoBoxes;
    isWaitingForVideo = false;
    gifts->ShowGifts(*videoBox, std::exchange(earnedGift, {}));
    Commands::RunOn(Commands::Delayed(secondsUntilGoldLeavesBox, [this] { goldInBox = nullptr; }), *this);
}

}  // namespace Corvex::Zuzivaz
