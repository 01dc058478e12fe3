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

constexpr const char* openGift = "ComebackUnlockNewDay";   // an animation of the lanterns, and of the boat with the final gift
constexpr double openGiftSeconds = 0.6;
constexpr float lightPositions[] = {0.32f, 0.44f, 0.56f, 0.68f};   // positions of the lights between two lanterns, from 0 to 1

const WelcomeWeekSetting& GetWeek() { return GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>(); }

}  // namespace

void ColorMarker::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, itemCreator, animator); }

void ColorMarker::ShowGift(const Bundle& gift) {
    const auto& [type, amount] = *gift.goods.begin();
    itemCreator->CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x"});
}

void WelcomeWeekAnimationControl::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, path, colorTrail, pathMarkers, light, litLight, finalRewardBox, finalRewardAnimator, speedCurve,
                moveForwardDuration);
}

// Places the lanterns, one for each day of the week, along the path, with a few small lights between them.
void WelcomeWeekAnimationControl::OnCreate() {
    ASSERT_PRESENT(path, colorTrail, light, finalRewardBox, finalRewardAnimator);
    Assertions::Assert::AreEqual(WelcomeWeekSetting::days, static_cast<int>(pathMarkers.size()));
    for (int day = 0; day < std::ssize(pathMarkers); ++day) {
        pathMarkers[day]->GetTransform().SetLocalPosition(path->points.at(day).position);
        // Behind the last lantern, the path goes on to the boat with the final reward.
        const float from = path->GetShareOf(day), to = path->GetShareOf(day + 1);
        for (const float position : lightPositions) {
            const float share = from + (to - from) * position;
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

// Shows the path as the player last saw it. Then a light moves on to today's lantern, which opens and shows the gift.
CommandEnumerator WelcomeWeekAnimationControl::PlayMarkerAnimation(Bundle gift) {
    const int today = GetWeek().GetCurrentClaimIndex(), previousDay = std::max(today - 1, 0);
    for (int day = 0; day < std::ssize(pathMarkers); ++day) {
        // The player has claimed the gifts of all earlier days. IsClaimed() only denies this if the saved data is inconsistent.
        const bool isClosed = day >= today;
        pathMarkers[day]->Play(isClosed                   ? "ComebackUnlockIdle"
                               : GetWeek().IsClaimed(day) ? "ComebackStateClaimed"
                                                          : "ComebackStateUnclaimed");
    }
    LightUpTo(path->GetShareOf(previousDay));
    finalRewardAnimator->Rewind();
    pathMarkers[today]->ShowGift(gift);
    co_yield Commands::WaitForSeconds(0.4);
    if (today > 0) co_yield MoveLightToNextDay(previousDay);
    AudioController::GetInstance().PlayAudio(SoundEffectType::GiftFallDown, /*pitch=*/1, /*index=*/1);
    pathMarkers[today]->Play(openGift);
    co_yield Commands::WaitForSeconds(openGiftSeconds);
}

// The popup with the daily gifts shows a path. On this path there is a lantern for each day, and at its end a boat with the final
// gift. Moves a light from the lantern of `day` to the next lantern, or from the last lantern to the boat. The light switches on
// all small lamps that it passes.
CommandEnumerator WelcomeWeekAnimationControl::MoveLightToNextDay(int day) {
    const float start = path->GetShareOf(day), end = path->GetShareOf(day + 1);   // positions on the path, from 0 to 1
    colorTrail->SetPercentage(start);
    colorTrail->GetTargetObject()->SetActive(true);
    for (double time = 0; time < moveForwardDuration; time += Engine::Clock::GetDelta()) {
        const float progress = speedCurve.Evaluate(static_cast<float>(time) / moveForwardDuration);
        const float position = start + (end - start) * progress;
        colorTrail->SetPercentage(position);
        LightUpTo(position);
        co_yield Commands::WaitForFrames(1);
    }
    colorTrail->GetTargetObject()->SetActive(false);
    LightUpTo(end);
}

// After the seventh gift, the light moves on from the last lantern to the boat with the final gift, which opens.
CommandEnumerator WelcomeWeekAnimationControl::PlayFinalAnimation() {
    co_yield MoveLightToNextDay(WelcomeWeekSetting::days - 1);
    finalRewardAnimator->Play(openGift);
    co_yield Commands::WaitForSeconds(1);
    finalRewardAnimator->Play("ComebackRewardFadeout");   // the gift disappears from the boat, because a popup shows it now
}

}  // namespace Corvex::Zuzivaz
