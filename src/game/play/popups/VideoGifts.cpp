#include "game/play/popups/VideoGifts.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/popups/framework/PopupManager.h"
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

// Players can open several gift boxes by watching videos after a won level. Returns the content and the look of one of them. The
// event has a list of them. If the list is too short, its last entry is used again.
AdStreak::Streak DescribeVideoBox(const AdStreak& event, int index) {
    AdStreak::Streak box;
    const int lastIndex = static_cast<int>(event.streaks.size()) - 1;
    if (lastIndex >= 0) box = event.streaks[std::min(index, lastIndex)];
    if (box.bundleId.empty()) box.bundleId = GetConfig().GetUI().adGift;
    if (!box.giftType) box.giftType = GiftType::LevelWonFree;
    return box;
}

}  // namespace

void VideoGifts::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, gifts); }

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
    hiddenGold = nullptr;   // if a box was still opening, the displayed balance now includes its gold
}

// Called once per second, because a video may have been loaded since the last call.
void VideoGifts::HandleLoadingChange(RewardedAdLaodingState state) {
    if (state == RewardedAdLaodingState::Loaded) TryToOffer();
}

// Players choose one of several gift boxes after a won level. It is free, and they can buy the others. Some players can also open
// further boxes by watching videos. Tells whether another one of these is due now.
bool VideoGifts::IsDue() const {
    if (isVideoBoxClosed) return false;   // the player hasn't opened the previous one yet
    if (openedVideoBoxes >= maxBoxes || !GetConfig().GetAdsConfiguration().IsFreeGiftAllowed()) return false;
    const bool isFirstVideo = openedVideoBoxes == 0;
    return !isFirstVideo || IsFirstVideoDue();
}

// The first video after a level has special rules: it is for players who have opened the free gift box, but haven't bought another
// one. They also have to wait for some time after the first video of an earlier level.
bool VideoGifts::IsFirstVideoDue() const {
    const bool hasOnlyOpenedFreeBox = gifts->GetOpenedCount() == 1;
    if (!hasOnlyOpenedFreeBox) return false;
    const int levelIndex = gifts->GetLevelNumberOnMap() - 1;
    const std::chrono::seconds cooldown(videoEvent->adCooldownInSeconds);
    return levelIndex >= videoEvent->minLevelIndex && GetPlayer().GetConsumables().GetFreeGiftCooldownLeft(cooldown) <= 0;
}

// Offers the player another gift box for watching a video, if they may have one, and if a video is ready. The new box takes the
// place of an open one: first of the free box, and later of the last box that they have got for a video.
void VideoGifts::TryToOffer() {
    if (!IsDue() || gifts->IsBusy()) return;   // it is busy while a box opens
    const auto& ad = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    if (!ad.AllowShow() || !ad.IsLoaded()) return;
    isVideoBoxClosed = true;
    const bool isFirstVideo = openedVideoBoxes == 0;
    const auto boxToReplace = isFirstVideo ? gifts->GetFirstOpened() : videoBox;
    replacement = Commands::RunOn(ReplaceWithVideoBox(boxToReplace), *this);
}

void VideoGifts::End() {
    maxBoxes = 0;
    replacement.Stop();
}

// Creates a gift box that the player can open by watching a video. The new box is still invisible.
void VideoGifts::CreateVideoBox(Engine::Vector2 position) {
    const AdStreak::Streak description = DescribeVideoBox(*videoEvent, /*index=*/openedVideoBoxes);
    bundleId = description.bundleId;   // the content
    videoBox = gifts->AddBox(position);
    videoBox->SetGiftType(*description.giftType);
    videoBox->EnableAdMode();   // the box shows no price
    videoBox->GetButton()->clicked.Add(this, &VideoGifts::Watch);
    videoBox->GetOpenButton()->clicked.Add(this, &VideoGifts::Watch);
    videoBox->GetOpenButton()->GetObject().SetActive(false);   // the button appears after the box
}

// The player has opened a gift box. Lets it fade out, and puts a closed box in its place, which they can open by watching a video.
CommandEnumerator VideoGifts::ReplaceWithVideoBox(Engine::Handle<GiftBox> openBox) {
    CreateVideoBox(openBox->GetTransform().GetAnchoredPosition());
    co_yield Commands::WaitForSeconds(secondsUntilOpenBoxFades);
    openBox->Clean();   // removes its particles
    co_yield Commands::AlphaTo(openBox->GetCanvasGroup(), 0, 0.7);
    openBox->GetObject().SetActive(false);
    videoBox->GetObject().SetActive(true);   // the new box falls in
    co_yield Commands::PlayAudio(SoundEffectType::GiftFallDown, /*pitch=*/1, /*index=*/0, /*volume=*/0.6f);
    co_yield Commands::WaitForSeconds(secondsUntilButtonAppears);
    videoBox->GetOpenButton()->GetObject().SetActive(true);
    ReportButtonShown(AdPlacement::InGame, RewardedVideoType::FreeGift);   // for analytics
}

// --- Watching a video

// The player has tapped the gift box that opens after a video, or the button on it. Starts the video.
void VideoGifts::Watch() {
    if (!isVideoBoxClosed || IsShowingAd()) return;
    const auto& videoButton = videoBox->GetOpenButton();
    const bool canStart = videoButton->GetObject().IsActiveSelf();
    if (!canStart) return;   // the box is still falling in, or its video is about to start
    LockButtons(true);   // until the video is over
    ReportButtonClick(AdPlacement::InGame, RewardedVideoType::FreeGift);
    StartAd(RewardedVideoType::FreeGift);
}

// While the player watches a video, no button of the popup reacts, and the one that starts the video is hidden.
void VideoGifts::LockButtons(bool isLocked) {
    if (!videoBox) return;
    videoBox->GetOpenButton()->GetObject().SetActive(!isLocked);
    gifts->SetButtonsInteractable(!isLocked);
}

// Called if the video can't be shown. The box stays closed, and the player can try again.
void VideoGifts::OnAdError() {
    LockButtons(false);
    Popup::PopupManager::GetInstance().ShowToast(Translate("pu_error_NoAdAvailable"));
}

// Called as soon as the player has watched enough of the video to open the gift box. They get its content now, in case the game
// ends before the video closes. The box opens afterwards, in OnAdFinished().
void VideoGifts::OnRewarded() {
    // The player must wait before the first video of another level, but not between the videos after the same level.
    const bool isFirstVideo = openedVideoBoxes == 0;
    if (isFirstVideo) GetPlayer().GetConsumables().SetFreeGiftCooldownSeconds(videoEvent->adCooldownInSeconds);
    earnedGift = gifts->GrantVideoGift(bundleId);
    // The displayed number of coins doesn't include the gold from the box before the player sees it.
    hiddenGold = GetPlayer().GetConsumables().HideFromCounters(GoodType::Gold, earnedGift.goods[GoodType::Gold]);
}

// Called when the video has closed. If the player has watched enough of it, the gift box opens. They already own its content.
void VideoGifts::OnAdFinished(bool rewarded) {
    if (!rewarded) return LockButtons(false);   // the box stays closed, and the player can start the video again
    ++openedVideoBoxes;
    isVideoBoxClosed = false;
    // The popup's buttons are still locked because of the video. ShowGifts() unlocks them when the box is open.
    gifts->ShowGifts(*videoBox, std::exchange(earnedGift, {}));
    // The displayed number of coins only includes the gold when it flies out of the box.
    const auto showGold = [this] { hiddenGold = nullptr; };
    Commands::RunOn(Commands::Delayed(secondsUntilGoldLeavesBox, showGold), *this);
}

}  // namespace Corvex::Zuzivaz
