#include "game/events/pass/BattlePassAnimationControl.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/events/BattlePassManager.h"
#include "game/events/pass/BPProgressBarUI.h"
#include "game/events/pass/BattlePassFlyToken.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Vector2;

REGISTER_COMPONENT(BattlePassAnimationControl)

namespace {

constexpr double WaitTimeBetweenAnimations = 1;
constexpr double UnlockNextLevelAnimationDuration = 2.5;
constexpr double riseDuration = 1;

// Minimum distance between tokens. If there isn't enough room for all tokens within maxSpread, they may overlap.
constexpr float TokenDistributeDistance = 60;
constexpr float maxSpread = 320;
constexpr double maxSecondsBetweenTokens = 0.2, maxSecondsForAllTokens = 3;
constexpr double tokenFlight = 1.6;
constexpr double secondsBetweenTokenSounds = 0.1;   // roughly; faster sounds would merge into a rattle

BattlePassManager& GetPass() { return *BattlePassManager::GetInstance(); }

}  // namespace

void BattlePassAnimationControl::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, page, flyToken, flyTokenRoot, flyTarget, blackCover, darkTime, darkAlpha, progressBarUI, topAnimationRoot);
}

// Stages call this if the player has reached them since they last saw the page. LightUpPath() then unlocks them one after another.
void BattlePassAnimationControl::AddNewUnlockedStage(BPStageUI& stage) {
    if (std::ranges::find(newUnlockedStages, &stage, &Engine::Handle<BPStageUI>::Get) == newUnlockedStages.end()) {
        newUnlockedStages.push_back(&stage);
    }
}

void BattlePassAnimationControl::PlayAllShine() const {
    for (const auto& stage : rewardsList) stage->GetPaidButtonUI()->PlayShineAnimation();
}

// Shows the progress that the player has already seen, and then animates the points that they have won since.
void BattlePassAnimationControl::OnPageOpen() {
    progressBarUI->ShowProgressBeforeAnimation();
    const int points = GetPass().GetPointsAddedSincePage();
    topAnimationRoot->SetActive(points >= 1);
    if (points >= 1) Commands::RunOn(ShowNewProgress(points), *this);
}

// Removes the remaining tokens, because the page can close during the animation.
void BattlePassAnimationControl::OnDisable() {
    for (const auto& token : flyTokenRoot->GetObject().GetChildren()) token->Destroy();
    blackCover->SetAlpha(0);
    topAnimationRoot->SetActive(false);
}

// Called when the player opens the page of the city pass, an event in which they collect points to reach one stage after another.
// Shows the points that they have won since their last visit, and the stages that they have reached with them.
CommandEnumerator BattlePassAnimationControl::ShowNewProgress(int points) {
    const auto inputBlock = page->HoldInput();   // until the end of this function
    co_yield FadeCover(0, darkAlpha);            // darkens the page behind the flying tokens
    co_yield FlyTokens(points);
    co_yield Commands::WaitForSeconds(WaitTimeBetweenAnimations);
    co_yield FadeCover(darkAlpha, 0);
    co_yield progressBarUI->UpdateProgressAnimation();
    co_yield Commands::WaitForSeconds(WaitTimeBetweenAnimations);
    co_yield LightUpPath();   // and unlocks the new stages along the path
    // Only save now that the player has seen the new progress. If the page closes earlier, the animation runs again next time.
    GetPass().SaveShownProgress(BattlePassProgressType::ShowIncreaseAnimationInPage);
    GetPass().onUpdateUI();   // other widgets still show the progress from before the animation
    topAnimationRoot->SetActive(false);
}

CommandDelegate BattlePassAnimationControl::FadeCover(float from, float to) const {
    return Commands::Duration(
        [this, from, to](double share) { blackCover->SetAlpha(from + (to - from) * static_cast<float>(share)); }, darkTime);
}

// --- Tokens that fly to the progress bar

// Returns random places where the tokens appear. Tokens don't overlap unless there are too many.
std::vector<Vector2> BattlePassAnimationControl::ChooseTokenPlaces(int count) {
    std::vector<Vector2> places;
    float spread = 50;   // size of the area, which grows each time a token doesn't fit
    while (static_cast<int>(places.size()) < count) {
        const Vector2 place = {Engine::Random::Range(-spread, spread), Engine::Random::Range(-spread, 0.0f)};
        const auto isTooClose = [&](Vector2 other) { return glm::distance(other, place) < TokenDistributeDistance; };
        const bool isFree = std::ranges::none_of(places, isTooClose);
        if (isFree || spread >= maxSpread) {
            places.push_back(place);
        } else {
            spread += 10;
        }
    }
    return places;
}

// The player has won `count` points for the city pass. Lets a token fly to the progress bar for each of them. Ends when all tokens
// have landed.
CommandEnumerator BattlePassAnimationControl::FlyTokens(int count) {
    // With many tokens, the pauses between them get shorter, so that the player doesn't have to wait longer.
    const double pause = std::min(maxSecondsBetweenTokens, (maxSecondsForAllTokens - tokenFlight) / count);
    const int tokensPerSound = std::max(1, static_cast<int>(std::lround(secondsBetweenTokenSounds / pause)));
    const auto playSound = [tokensPerSound](SoundEffectType type, int token, int clipIndex) {
        if (token % tokensPerSound == 0) AudioController::GetInstance().PlayAudio(type, /*pitch=*/1, clipIndex);
    };
    const auto landedCount = std::make_shared<int>(0);   // shared with the tokens, which may land after this function has ended
    const auto onLanded = [=, bar = progressBarUI] {
        const int token = (*landedCount)++;
        playSound(SoundEffectType::BattlePass_TokenLand, token, token / tokensPerSound);   // each sound is another clip
        bar->PlayTokenHitAnimation();
    };
    const std::vector<Vector2> places = ChooseTokenPlaces(count);
    for (int i = 0; i < count; ++i) {
        BattlePassFlyToken& token = Engine::SceneObject::Instantiate(flyToken, flyTokenRoot.Get());
        token.GetTransform().SetAnchoredPosition(token.GetTransform().GetAnchoredPosition() + places[i]);
        token.StartFly(*flyTarget, onLanded);
        playSound(SoundEffectType::BattlePass_TokenFly, i, /*clipIndex=*/0);
        co_yield Commands::WaitForSeconds(pause);
    }
    // Don't wait forever, because a token that is destroyed on its way never lands.
    const double timeout = Engine::Clock::GetTime() + maxSecondsForAllTokens;
    co_yield Commands::WaitWhile([=] { return *landedCount < count && Engine::Clock::GetTime() < timeout; });
}

// --- The light on the path

// Extends the lit part of the path, from the progress that the player has already seen to their current progress. Stops at each
// stage on the way to unlock it.
CommandEnumerator BattlePassAnimationControl::LightUpPath() {
    const int seenLevel = GetPass().GetLevelSeenOnPage(), reachedLevel = GetPass().GetCurrentLevel();
    co_yield page->ScrollDownToLevel(seenLevel, 0.3);
    float height = page->GetRailWayHeight(seenLevel, GetPass().GetPointsSeenOnPage());
    const float finalHeight = page->GetRailWayHeight(reachedLevel, GetPass().GetCollectedPoints());
    const double secondsPerUnit = riseDuration / std::max(finalHeight - height, 1.0f);
    const auto extend = [this, secondsPerUnit](float from, float to) {
        return Commands::Duration(
            [this, from, to](double share) { page->SetRailWayHeight(from + (to - from) * static_cast<float>(share)); },
            std::max((to - from) * secondsPerUnit, 0.0));
    };
    for (int level = seenLevel + 1; level <= reachedLevel; ++level) {
        const float stageHeight = std::min(page->GetRailWayHeight(level, 0), finalHeight);
        co_yield extend(height, stageHeight);
        height = stageHeight;
        co_yield UnlockStage(level);
    }
    co_yield extend(height, finalHeight);
}

// Scrolls to a stage that the player has reached, and unlocks it. Does nothing if the stage already looks unlocked.
CommandEnumerator BattlePassAnimationControl::UnlockStage(int level) {
    const auto isStage = [level](const auto& each) { return each && each->GetLevel() == level; };   // null if it was destroyed
    const auto found = std::ranges::find_if(newUnlockedStages, isStage);
    if (found == newUnlockedStages.end()) co_return;
    const Engine::Handle<BPStageUI> stage = *found;
    newUnlockedStages.erase(found);
    co_yield page->ScrollDownToLevel(level, 0.7);
    // The next stage has to wait for this time, even if the animation is shorter.
    co_yield Commands::Parallel(stage->PlayUnlockStageAnimation(), Commands::WaitForSeconds(UnlockNextLevelAnimationDuration));
}

}  // namespace Corvex
