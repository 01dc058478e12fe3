#include "game/events/pass/BattlePassAnimationControl.h"

#include <algorithm>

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

BattlePassManager& GetPass() { return *BattlePassManager::GetInstance(); }

}  // namespace

void BattlePassAnimationControl::Describe(Engine::Fields& fields) {
    AUTHORED(fields, page, flyToken, flyTokenRoot, flyTarget, blackCover, darkTime, darkAlpha, progressBarUI, topAnimationRoot);
}

void BattlePassAnimationControl::AddNewUnlockedStage(BPStageUI& stage) {
    if (std::ranges::find(newUnlockedStages, &stage, &Engine::Handle<BPStageUI>::Get) == newUnlockedStages.end()) {
        newUnlockedStages.push_back(&stage);
    }
}

void BattlePassAnimationControl::PlayAllShine() const {
    for (const auto& stage : rewardsList) stage->GetPaidButtonUI()->PlayShineAnimation();
}

void BattlePassAnimationControl::OnPageOpen() {
    progressBarUI->ShowProgressBeforeAnimation();
    const int points = GetPass().GetLastAddedPointsInPage();
    topAnimationRoot->SetActive(points >= 1);
    if (points >= 1) Commands::RunOn(ShowGain(points), *this);
}

// Removes the remaining tokens, because the player can close the page during the animation.
void BattlePassAnimationControl::OnDisable() {
    for (const auto& token : flyTokenRoot->GetObject().GetChildren()) token->Destroy();
    blackCover->SetAlpha(0);
    topAnimationRoot->SetActive(false);
}

CommandEnumerator BattlePassAnimationControl::ShowGain(int points) {
    const auto hold = page->HoldInput();
    co_yield Darken(0, darkAlpha);
    co_yield FlyTokens(points);
    co_yield Commands::WaitForSeconds(WaitTimeBetweenAnimations);
    co_yield Darken(darkAlpha, 0);
    co_yield progressBarUI->UpdateProgressAnimation();
    co_yield Commands::WaitForSeconds(WaitTimeBetweenAnimations);
    co_yield RaiseRailWay();
    GetPass().UpdateLastStateOfProgressBar(BattlePassProgressType::ShowIncreaseAnimationInPage);
    GetPass().onUpdateUI();   // other widgets still show the progress from before the animation
    topAnimationRoot->SetActive(false);
}

CommandDelegate BattlePassAnimationControl::Darken(float from, float to) const {
    return Commands::Duration(
        [this, from, to](double share) { blackCover->SetAlpha(from + (to - from) * static_cast<float>(share)); }, darkTime);
}

// --- Tokens that fly to the progress bar

std::vector<Vector2> BattlePassAnimationControl::ScatterTokens(int count) {
    std::vector<Vector2> places;
    float spread = 50;
    while (static_cast<int>(places.size()) < count) {
        const Vector2 place = {Engine::Random::Range(-spread, spread), Engine::Random::Range(-spread, 0.0f)};
        const bool isFree =
            std::ranges::none_of(places, [&](Vector2 other) { return glm::distance(other, place) < TokenDistributeDistance; });
        if (isFree || spread >= maxSpread) {
            places.push_back(place);
        } else {
            spread += 10;
        }
    }
    return places;
}

CommandEnumerator BattlePassAnimationControl::FlyTokens(int count) {
    const auto landed = std::make_shared<int>(0);
    const double pause = std::min(maxSecondsBetweenTokens, (maxSecondsForAllTokens - tokenFlight) / count);
    for (const Vector2 place : ScatterTokens(count)) {
        BattlePassFlyToken& token = Engine::SceneObject::Instantiate(flyToken, flyTokenRoot.Get());
        token.GetTransform().SetAnchoredPosition(token.GetTransform().GetAnchoredPosition() + place);
        token.StartFly(*flyTarget, [bar = progressBarUI, landed] {
            AudioController::GetInstance().PlayAudio(SoundEffectType::BattlePass_TokenLand, 1, (*landed)++);
            bar->PlayTokenHitAnimation();
        });
        co_yield Commands::PlayAudio(SoundEffectType::BattlePass_TokenFly);
        co_yield Commands::WaitForSeconds(pause);
    }
    const double latest = Engine::Clock::GetTime() + maxSecondsForAllTokens;
    co_yield Commands::WaitWhile([=] { return *landed < count && Engine::Clock::GetTime() < latest; });
}

// --- The light on the path

CommandEnumerator BattlePassAnimationControl::RaiseRailWay() {
    const int seenLevel = GetPass().GetLastLevelInPage(), level = GetPass().GetCurrentLevel();
    co_yield page->ScrollDownToLevel(seenLevel, 0.3);
    float height = page->GetRailWayHeight(seenLevel, GetPass().GetLastPointInPage());
    const float goal = page->GetRailWayHeight(level, GetPass().GetColletedPoints());
    const double secondsForEachUnit = riseDuration / std::max(goal - height, 1.0f);
    const auto rise = [&](float next) {
        const float from = std::exchange(height, next);
        return Commands::Duration(
            [this, from, next](double share) { page->SetRailWayHeight(from + (next - from) * static_cast<float>(share)); },
            std::max((next - from) * secondsForEachUnit, 0.0));
    };
    for (int next = seenLevel + 1; next <= level; ++next) {
        co_yield rise(std::min(page->GetRailWayHeight(next, 0), goal));
        co_yield Unlock(next);
    }
    co_yield rise(goal);
}

CommandEnumerator BattlePassAnimationControl::Unlock(int level) {
    const auto stage =
        std::ranges::find_if(newUnlockedStages, [level](const auto& each) { return each && each->GetLevel() == level; });
    if (stage == newUnlockedStages.end()) co_return;
    const Engine::Handle<BPStageUI> unlocked = *stage;
    newUnlockedStages.erase(stage);
    co_yield page->ScrollDownToLevel(level, 0.7);
    co_yield Commands::Parallel(unlocked->PlayUnlockStageAnimation(), Commands::WaitForSeconds(UnlockNextLevelAnimationDuration));
}

}  // namespace Corvex
