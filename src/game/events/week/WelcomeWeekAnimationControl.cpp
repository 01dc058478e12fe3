#include "game/events/week/WelcomeWeekAnimationControl.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(ColorMarker)
REGISTER_COMPONENT(WelcomeWeekAnimationControl)

namespace {

constexpr const char* unlockNewDay = "ComebackUnlockNewDay";
constexpr double UnlockNewDayAnimationDuration = 0.6;
constexpr float lightPositions[] = {0.32f, 0.44f, 0.56f, 0.68f};   // positions of the lights between two lanterns, from 0 to 1

const WelcomeWeekSetting& GetWeek() { return GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>(); }

}  // namespace

void ColorMarker::Describe(Engine::Fields& fields) { AUTHORED(fields, itemCreator, animator); }

void ColorMarker::ShowGift(const Bundle& gift) {
    const auto& [type, amount] = *gift.goods.begin();
    itemCreator->CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x"});
}

void WelcomeWeekAnimationControl::Describe(Engine::Fields& fields) {
    AUTHORED(fields, path, colorTrail, pathMarkers, light, litLight, finalRewardBox, finalRewardAnimator, speedCurve,
             moveForwardDuration);
}

void WelcomeWeekAnimationControl::OnCreate() {
    ASSERT_PRESENT(path, colorTrail, light, finalRewardBox, finalRewardAnimator);
    Assertions::Assert::AreEqual(WelcomeWeekSetting::days, static_cast<int>(pathMarkers.size()));
    for (int day = 0; day < std::ssize(pathMarkers); ++day) {
        pathMarkers[day]->GetTransform().SetLocalPosition(path->points.at(day).position);
        const float from = path->GetShareOf(day), to = path->GetShareOf(day + 1);
        for (const float part : lightPositions) {
            const float share = from + (to - from) * part;
            Engine::Image& copy = Engine::SceneObject::Instantiate(light, &path->GetTransform());
            copy.GetTransform().SetPosition(path->GetPointAt(share));
            copy.GetObject().SetActive(true);
            lights.push_back({share, copy});
        }
    }
}

void WelcomeWeekAnimationControl::LightUpTo(float share) {
    for (const Light& each : lights) each.picture->SetOverrideSprite(each.share <= share ? litLight : nullptr);
}

CommandEnumerator WelcomeWeekAnimationControl::PlayMarkerAnimation(Bundle gift) {
    const int today = GetWeek().GetCurrentClaimIndex(), last = std::max(today - 1, 0);
    for (int day = 0; day < std::ssize(pathMarkers); ++day) {
        const bool isAhead = day >= today;
        pathMarkers[day]->Play(isAhead                    ? "ComebackUnlockIdle"
                               : GetWeek().IsClaimed(day) ? "ComebackStateClaimed"
                                                          : "ComebackStateUnclaimed");
    }
    LightUpTo(path->GetShareOf(last));
    finalRewardAnimator->Rewind();
    pathMarkers[today]->ShowGift(gift);
    co_yield Commands::WaitForSeconds(0.4);
    if (today > 0) co_yield PlayPathAnimation(last);
    AudioController::GetInstance().PlayAudio(SoundEffectType::GiftFallDown, 1, 1);
    pathMarkers[today]->Play(unlockNewDay);
    co_yield Commands::WaitForSeconds(UnlockNewDayAnimationDuration);
}

CommandEnumerator WelcomeWeekAnimationControl::PlayPathAnimation(int from) {
    const float start = path->GetShareOf(from), end = path->GetShareOf(from + 1);
    colorTrail->SetPercentage(start);
    colorTrail->GetTargetObject()->SetActive(true);
    for (double time = 0; time < moveForwardDuration; time += Engine::Clock::GetDelta()) {
        const float share = start + (end - start) * speedCurve.Evaluate(static_cast<float>(time) / moveForwardDuration);
        colorTrail->SetPercentage(share);
        LightUpTo(share);
        co_yield Commands::WaitForFrames(1);
    }
    colorTrail->GetTargetObject()->SetActive(false);
    LightUpTo(end);
}

CommandEnumerator WelcomeWeekAnimationControl::PlayFinalAnimation() {
    co_yield PlayPathAnimation(WelcomeWeekSetting::days - 1);
    finalRewardAnimator->Play(unlockNewDay);
    co_yield Commands::WaitForSeconds(1);
    finalRewardAnimator->Play("ComebackRewardFadeout");
}

}  // namespace Corvex::Zuzivaz
