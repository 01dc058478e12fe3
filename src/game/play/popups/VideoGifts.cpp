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

constexpr double goldDelay = 1.5;

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

}  // namespace

void VideoGifts::Describe(Engine::Fields& fields) { AUTHORED(fields, gifts); }

void VideoGifts::Begin() {
    streak = DataFramework::Get<EventManager>()->GetAvailableEvent<AdStreak>();
    const bool isLong = streak && Engine::Random::Range(0.0f, 1.0f) <= streak->maxStreakProbability;
    maxBoxes = !streak ? 0 : isLong ? streak->maxStreak : streak->minStreak;
    opened = 0;
    isWaiting = false;
    box = nullptr;
}

void VideoGifts::OnDisable() {
    RewardedAdLoadingBehaviour::OnDisable();
    streak = nullptr;
    maxBoxes = 0;
    onHold = nullptr;
}

// Called once per second, because a video may have been loaded since the last call.
void VideoGifts::HandleLoadingChange(RewardedAdLaodingState state) {
    if (state == RewardedAdLaodingState::Loaded) TryToOffer();
}

bool VideoGifts::IsDue() const {
    if (isWaiting || opened >= maxBoxes || !GetConfig().GetAdsConfiguration().IsFreeGiftAllowed()) return false;
    if (opened > 0) return true;
    return gifts->GetOpenedCount() == 1 && gifts->GetLevelNumberOnMap() > streak->minLevelIndex &&
           GetPlayer().GetConsumables().GetFreeGiftCooldownLeft(std::chrono::seconds(streak->adCooldownInSeconds)) <= 0;
}

void VideoGifts::TryToOffer() {
    const auto& ad = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    if (!IsDue() || gifts->IsBusy() || !ad.AllowShow() || !ad.IsLoaded()) return;
    isWaiting = true;
    replacement = Commands::RunOn(ReplaceWithVideoBox(opened == 0 ? gifts->GetFirstOpened() : box), *this);
}

void VideoGifts::End() {
    maxBoxes = 0;
    replacement.Stop();
}

CommandEnumerator VideoGifts::ReplaceWithVideoBox(Engine::Handle<GiftBox> openedBox) {
    const auto* entry = streak->streaks.empty()
                            ? nullptr
                            : &streak->streaks[std::min<std::size_t>(opened, streak->streaks.size() - 1)];
    bundleId = entry && !entry->bundleId.empty() ? entry->bundleId : GetConfig().GetUI().adGift;
    box = gifts->AddBox(openedBox->GetTransform().GetAnchoredPosition());
    box->SetGiftType(entry ? entry->giftType.value_or(GiftType::LevelWonFree) : GiftType::LevelWonFree);
    box->EnableAdMode();
    box->GetButton()->clicked.Add(this, &VideoGifts::Watch);
    box->GetGoldButton()->clicked.Add(this, &VideoGifts::Watch);
    box->GetGoldButton()->GetObject().SetActive(false);

    co_yield Commands::WaitForSeconds(1.15);
    openedBox->Clean();
    co_yield Commands::AlphaTo(openedBox->GetCanvasGroup(), 0, 0.7);
    openedBox->GetObject().SetActive(false);
    box->GetObject().SetActive(true);
    co_yield Commands::PlayAudio(SoundEffectType::GiftFallDown, 1, 0, 0.6f);
    co_yield Commands::WaitForSeconds(0.25);
    box->GetGoldButton()->GetObject().SetActive(true);
    OnAdButtonReady(AdPlacement::InGame, RewardedVideoType::FreeGift);
}

// --- Watching a video

void VideoGifts::Watch() {
    if (!isWaiting || !box->GetGoldButton()->GetObject().IsActiveSelf() || IsShowingAd()) return;
    SetBusy(true);
    OnAdButtonClicked(AdPlacement::InGame, RewardedVideoType::FreeGift);
    StartAd(RewardedVideoType::FreeGift);
}

void VideoGifts::SetBusy(bool isBusy) {
    if (!box) return;
    box->GetGoldButton()->GetObject().SetActive(!isBusy);
    gifts->SetButtonsInteractable(!isBusy);
}

void VideoGifts::OnAdError() { SetBusy(false); }

void VideoGifts::OnRewarded() {
    if (opened == 0) GetPlayer().GetConsumables().SetFreeGiftCooldownSeconds(streak->adCooldownInSeconds);
    earned = gifts->GrantVideoGift(bundleId);
    onHold = GetPlayer().GetConsumables().Hold(GoodType::Gold, earned.goods[GoodType::Gold]);
}

void VideoGifts::OnAdFinished(bool rewarded) {
    if (!rewarded) return SetBusy(false);
    ++opened;
    isWaiting = false;
    gifts->ShowGifts(*box, std::exchange(earned, {}));
    Commands::RunOn(Commands::Delayed(goldDelay, [this] { onHold = nullptr; }), *this);
}

}  // namespace Corvex::Zuzivaz
