#include "game/events/streak/StreakEventStrikeView.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Vector3;

REGISTER_COMPONENT(StreakEventStrikeView)

namespace {

constexpr float distance = 58;   // between neighboring balloons
constexpr float drop = 14;       // balloons hang lower with each step away from the middle
constexpr float tilt = 9;        // in degrees, for each step away from the middle
constexpr double secondsPerBalloon = 1.2, secondsPerNewBalloon = 0.35;
constexpr double secondsInTheAir = 0.5;

}  // namespace

void StreakEventStrikeView::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, balloons, burst, dog); }

// Prepares the basket with all its balloons. There are as many as the player may lose levels (strikes).
void StreakEventStrikeView::Init(int totalStrikes) {
    total = std::clamp<int>(totalStrikes, 1, std::ssize(balloons));
    burst->SetActive(false);
    SetMood("happy");
    dog->GetTransform().SetLocalEuler({0, 0, 0});   // undo the rotation that is left if the popup was closed during Tumble()
    dog->GetTransform().SetLocalScale(Vector3(1));
    for (int i = 0; i < std::ssize(balloons); ++i) Place(i, total);
    ShowBalloons(total);
}

// Moves a balloon to its place in a bunch of `count` balloons, which spreads out from the middle.
void StreakEventStrikeView::Place(int index, int count) const {
    const float stepsFromMiddle = static_cast<float>(index) - static_cast<float>(count - 1) / 2;   // negative on the left
    Engine::Transform& balloon = balloons[index]->GetTransform();
    balloon.SetAnchoredPosition({stepsFromMiddle * distance, -std::abs(stepsFromMiddle) * drop});
    balloon.SetLocalEuler({0, 0, -stepsFromMiddle * tilt});
}

// Shows `count` balloons without an animation.
void StreakEventStrikeView::ShowBalloons(int count) {
    shownCount = std::clamp(count, 0, total);
    for (int i = 0; i < std::ssize(balloons); ++i) {
        balloons[i]->SetActive(i < shownCount);
        balloons[i]->GetTransform().SetLocalScale(Vector3(1));
    }
}

// Blows a balloon up until it bursts.
CommandDelegate StreakEventStrikeView::Burst(int index) const {
    const auto balloon = balloons[index];
    return Commands::Sequence(Commands::ScaleTo(balloon, 1.25f, 0.12),
                              Commands::PlayAudio(SoundEffectType::Streakevent_BalloonBurst), Commands::Do([=, this] {
                                  burst->GetTransform().SetPosition(balloon->GetTransform().GetPosition());
                                  burst->SetActive(false);   // restarts the effect
                                  burst->SetActive(true);
                                  balloon->SetActive(false);
                              }));
}

void StreakEventStrikeView::SetMood(std::string_view mood) const {
    dog->SetSprite(Engine::Sprite::Find("streak/basket_" + std::string(mood)));
}

// A dog sits in a basket, which hangs on balloons. The player loses a balloon with each lost level, and the basket falls without
// balloons. Lets balloons burst one after another until only `remaining` are left.
CommandEnumerator StreakEventStrikeView::BurstBalloons(int remaining) {
    while (shownCount > std::max(remaining, 0)) {
        co_yield Burst(/*index=*/shownCount - 1);
        --shownCount;
    }
    SetMood("wow");
    if (remaining > 0) {
        co_yield Commands::RotationWobble(dog, 14, 4, 1);
        SetMood("happy");
    } else {
        AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_BalloonBurst);   // the last one bangs twice
        // The basket stays in the air for a moment, so that the player notices why it falls.
        co_yield Commands::RotationWobble(dog, 8, 3, secondsInTheAir);
    }
}

CommandDelegate StreakEventStrikeView::Inflate(int index) const {
    return Commands::Parallel(Commands::Appear(balloons[index], 0.5f),
                              Commands::WaitForSeconds(secondsPerBalloon));
}

// The player gets new balloons at a checkpoint. They appear one after another.
CommandEnumerator StreakEventStrikeView::ShowRefill(int oldCount, int newCount) {
    if (newCount <= oldCount) co_return;
    ShowBalloons(oldCount);   // also sets shownCount
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_Refill);
    for (; shownCount < std::min(newCount, total); ++shownCount) co_yield Inflate(shownCount);
}

CommandEnumerator StreakEventStrikeView::Tumble(double seconds) const {
    return Commands::RotationWobble(dog, 24, std::max(static_cast<int>(seconds * 3), 1), seconds);
}

// The player's basket has lost all its balloons and has fallen down. Shows how it hits the ground, and gets new balloons.
CommandEnumerator StreakEventStrikeView::ShowFallEnd() {
    // The picture `dog` shows the basket with a dog in it. The impact squeezes it, and it springs back.
    co_yield Commands::ScaleTo(dog, Vector3(1.25f, 0.72f, 1), 0.07);
    co_yield Commands::ScaleTo(dog, Vector3(0.9f, 1.12f, 1), 0.12);
    co_yield Commands::ScaleTo(dog, Vector3(1), 0.1);
    co_yield Commands::WaitForSeconds(0.3);
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_Refill);
    while (shownCount < total) {
        Commands::RunOn(Commands::Appear(balloons[shownCount], 0.5f), *this);
        co_yield Commands::WaitForSeconds(secondsPerNewBalloon);
        ++shownCount;
    }
    SetMood("happy");
}

}  // namespace Corvex::Zuzivaz
