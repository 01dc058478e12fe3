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

REGISTER_COMPONENT(StreakEventStrikeView)

namespace {

constexpr float distance = 58;        // between neighbours
constexpr float tilt = 9;             // degrees for each step from the middle
constexpr double secondsPerBalloon = 1.2;

}  // namespace

void StreakEventStrikeView::Describe(Engine::Fields& fields) { AUTHORED(fields, balloons, burst); }

void StreakEventStrikeView::Init(int totalStrikes) {
    total = std::clamp<int>(totalStrikes, 1, std::ssize(balloons));
    burst->SetActive(false);
    for (int i = 0; i < std::ssize(balloons); ++i) Place(i, total);
    UpdateUI(total);
}

void StreakEventStrikeView::Place(int index, int count) const {
    const float step = static_cast<float>(index) - static_cast<float>(count - 1) / 2;
    Engine::Transform& place = balloons[index]->GetTransform();
    place.SetAnchoredPosition({step * distance, -std::abs(step) * 14});
    place.SetLocalEuler({0, 0, -step * tilt});
}

void StreakEventStrikeView::UpdateUI(int count) {
    shown = std::clamp(count, 0, total);
    for (int i = 0; i < std::ssize(balloons); ++i) {
        balloons[i]->SetActive(i < shown);
        balloons[i]->GetTransform().SetLocalScale(Engine::Vector3(1));
    }
}

CommandDelegate StreakEventStrikeView::Burst(int index) const {
    const auto balloon = balloons[index];
    return Commands::Sequence(Commands::ScaleTo(balloon, 1.25f, 0.12),
                              Commands::PlayAudio(SoundEffectType::Streakevent_BalloonBurst), Commands::Do([=, this] {
                                  burst->GetTransform().SetPosition(balloon->GetTransform().GetPosition());
                                  burst->SetActive(false);
                                  burst->SetActive(true);
                                  balloon->SetActive(false);
                              }));
}

CommandEnumerator StreakEventStrikeView::RemoveStrike(int count) {
    for (; shown > std::max(count, 0); --shown) co_yield Burst(shown - 1);
    if (count > 0) co_return;
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_BalloonBurst);
    co_yield Commands::WaitForFrames(10);
}

CommandDelegate StreakEventStrikeView::Blow(int index) const {
    return Commands::Parallel(Commands::SwitchState(balloons[index], false, 0.5f),
                              Commands::WaitForSeconds(secondsPerBalloon));
}

CommandEnumerator StreakEventStrikeView::ShowRefill(int from, int to) {
    if (to <= from) co_return;
    UpdateUI(from);
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_Refill);
    for (to = std::min(to, total); shown < to; ++shown) co_yield Blow(shown);
}

void StreakEventStrikeView::ShowFallEnd() {
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_Refill);
    UpdateUI(total);
}

}  // namespace Corvex::Zuzivaz
