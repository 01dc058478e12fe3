#include "game/maps/dog/CatchTheDog.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/LevelButton.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Vector3;

REGISTER_COMPONENT(CatchTheDog)

namespace {

constexpr int waitFrames = 4, jumpFrames = 13, fallFrames = 8;   // at 60 frames per second
constexpr int framesOfStep = waitFrames + jumpFrames + fallFrames;
constexpr float bubblePositionX = 140;
constexpr float besideHead = 114, besideFeet = 18;   // vertical positions of the bubble
constexpr Vector3 textPosition = {5, 9, 0};          // in a bubble at the right of the dog's head
constexpr Vector3 reach = {98, 58, 0};               // the bubble hides a level's number that is closer to its text than this
// If the dog is further than this from the middle of the map, phones would cut off a bubble between the dog and the edge.
constexpr float maxDistanceFromMiddle = 88;

constexpr double ToSeconds(int frames) { return frames / 60.0; }

Vector3 GetSeat(const LevelButton& level) {
    return level.GetTransform().InverseTransformPoint(level.GetAvatarAnchor().GetPosition());
}

}  // namespace

void CatchTheDog::Describe(Engine::Fields& fields) {
    AUTHORED(fields, timeLeftText, maxAnimator, maxImage, textBubble, button);
}

void CatchTheDog::OnCreate() { button->clicked.Add(*this, [] { Explain(); }); }

std::optional<CatchTheDog::Countdown> CatchTheDog::GetCountdown() {
    DogChallengeSetting& setting = GetPlayer().GetProgress().GetEvent<DogChallengeSetting>();
    const DogChallenge* event = setting.GetCurrentConfig();
    if (!event) return {};
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds(), end = setting.GetEndTimestamp(*event, false);
    const std::int64_t start = setting.GetStartedTimestamp().GetValue();
    const std::chrono::milliseconds left(std::max<std::int64_t>(end - now, 0));
    const double passed = static_cast<double>(now - start), length = static_cast<double>(std::max<std::int64_t>(end - start, 1));
    return Countdown{.timeLeft = Extension::DateTimeExtension::AsRemainingTimeString(left, true),
                     .passed = static_cast<float>(passed / length),
                     .isOver = now > end};
}

void CatchTheDog::Explain() { Zuzivaz::ShowNotice(Translate("pu_dog_help")); }

void CatchTheDog::OnUpdate() {
    const auto countdown = GetCountdown();
    textBubble->GetObject().GetParent()->SetActive(countdown && !isMoving);
    if (!countdown) return;
    timeLeftText->SetText(countdown->timeLeft);
    if (countdown->isOver) timeOver();
}

CommandEnumerator CatchTheDog::MoveTo(LevelMapBehaviour& map, int levelIndex, bool force) {
    const Engine::Handle<CatchTheDog> self = this;
    isMoving = true;
    for (int i = force ? levelIndex : std::min(currentIndex + 1, levelIndex); i <= levelIndex; ++i) {
        const auto level = map.GetButton(i);
        if (!level) continue;
        const bool jumps = !force && currentIndex < levelIndex;
        GetTransform().SetParent(&level->GetTransform(), true);
        maxImage->flipX = IsOnTheLeft();
        if (jumps) {
            maxAnimator->SetTrigger("Jump");
            co_yield Commands::WaitForSeconds(ToSeconds(waitFrames));
            if (!self) co_return;
            co_yield Commands::MoveTo(GetTransform(), GetSeat(*level), ToSeconds(jumpFrames), {}, true);
            co_yield Commands::WaitForSeconds(ToSeconds(fallFrames));
            if (!self) co_return;
        }
        GetTransform().SetLocalPosition(GetSeat(*level));
    }
    currentIndex = levelIndex;
    isMoving = false;
    PlaceBubble(map);
}

double CatchTheDog::GetMoveToTime(int levelIndex) const {
    return currentIndex >= levelIndex ? 0 : ((levelIndex - currentIndex + 1) * framesOfStep) / 60;
}

bool CatchTheDog::IsOnTheLeft() const {
    const Engine::Transform* level = GetTransform().GetParent();
    return !level || level->GetLocalPosition().x < 0;
}

// Places the bubble where it hides no number, preferably beside the dog's head, towards the middle of the map.
void CatchTheDog::PlaceBubble(const LevelMapBehaviour& map) {
    const float inside = IsOnTheLeft() ? 1.0f : -1.0f;
    MoveBubble(inside, besideHead);
    if (!HidesNumber(map)) return;
    const Engine::Transform* level = GetTransform().GetParent();
    if (level && std::abs(level->GetLocalPosition().x) < maxDistanceFromMiddle) {
        MoveBubble(-inside, besideHead);
        if (!HidesNumber(map)) return;
    }
    MoveBubble(inside, besideFeet);
}

void CatchTheDog::MoveBubble(float side, float height) {
    textBubble->GetTransform().GetParent()->SetLocalPosition({side * bubblePositionX, height, 0});
    textBubble->flipX = side < 0;
    textBubble->flipY = height == besideFeet;   // the bubble then points up to the dog
    timeLeftText->GetTransform().SetLocalPosition(textPosition * Vector3(side, textBubble->flipY ? -1 : 1, 0));
}

bool CatchTheDog::HidesNumber(const LevelMapBehaviour& map) const {
    return std::ranges::any_of(map.GetLevelButtons(), [this](const auto& level) {
        const Vector3 distance = timeLeftText->GetTransform().InverseTransformPoint(level->GetTransform().GetPosition());
        return std::abs(distance.x) < reach.x && std::abs(distance.y) < reach.y;
    });
}

}  // namespace Corvex
