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
constexpr Vector3 besideHead = {140, 114, 0}, aboveHead = {50, 165, 0};   // places of the bubble in the left half of the map
constexpr float lowestY = 70;   // further down, the bubble would hide the player's avatar at the level before the dog
constexpr Vector3 textPosition = {5, 9, 0};
// The bubble hides a level's number that is closer to its text than this. Its lower edge is further away, because it has a tail.
constexpr float minDistanceX = 98, minDistanceAbove = 49, minDistanceBelow = 58;

constexpr double ToSeconds(int frames) { return frames / 60.0; }

Vector3 GetSeat(const LevelButton& level) {
    return level.GetTransform().InverseTransformPoint(level.GetAvatarAnchor().GetPosition());
}

}  // namespace

void CatchTheDog::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, timeLeftText, maxAnimator, maxImage, textBubble, button);
}

void CatchTheDog::OnCreate() { button->clicked.Add(*this, [] { Explain(); }); }

// In the dog challenge, a dog sits at one of the next levels on the map. The player gets a gift if they reach this level in time.
// Returns how much time is left, or an empty value if there is no dog at the moment.
std::optional<CatchTheDog::Countdown> CatchTheDog::GetCountdown() {
    DogChallengeSetting& setting = GetPlayer().GetProgress().GetEvent<DogChallengeSetting>();
    const DogChallenge* challenge = setting.GetCurrentConfig();
    if (!challenge) return {};
    const std::int64_t startMs = setting.GetStartedTimestamp().GetValue();
    const std::int64_t endMs = setting.GetEndTimestamp(*challenge, /*asIfStartedNow=*/false);
    const std::int64_t nowMs = Engine::Clock::GetUnixMilliseconds();
    const std::chrono::milliseconds timeLeft(std::max<std::int64_t>(endMs - nowMs, 0));
    const auto passedMs = static_cast<double>(nowMs - startMs);
    const auto durationMs = static_cast<double>(std::max<std::int64_t>(endMs - startMs, 1));   // prevents a division by 0
    return Countdown{.timeLeft = Extension::DateTimeExtension::AsRemainingTimeString(timeLeft, /*includeSeconds=*/true),
                     .passedShare = static_cast<float>(passedMs / durationMs),
                     .isOver = nowMs > endMs};
}

void CatchTheDog::Explain() { Zuzivaz::ShowNotice(Translate("pu_dog_help")); }

// In the dog challenge, the player has to reach the dog's level in time. Shows the remaining time in the dog's speech bubble.
void CatchTheDog::OnUpdate() {
    const auto countdown = GetCountdown();
    textBubble->GetObject().GetParent()->SetActive(countdown && !isMoving);
    if (!countdown) return;
    timeLeftText->SetText(countdown->timeLeft);
    if (countdown->isOver) timeOver();   // in every frame, until the dog is removed
}

// In the dog challenge, a dog called Max sits on the button of a level on the map. Moves the dog to another level. It jumps forward
// from button to button. If `force` is true, or if it has to go back to an earlier level, it appears there at once.
CommandEnumerator CatchTheDog::MoveTo(LevelMapBehaviour& map, int levelIndex, bool force) {
    const Engine::Handle<CatchTheDog> self = this;   // turns null if the dog is removed while it is jumping
    isMoving = true;                                 // hides the dog's speech bubble
    const bool jumps = !force && currentIndex < levelIndex;
    const int firstStop = jumps ? currentIndex + 1 : levelIndex;
    for (int i = firstStop; i <= levelIndex; ++i) {
        const auto level = map.GetButton(i);
        if (!level) continue;
        GetTransform().SetParent(&level->GetTransform(), /*keepWorldPlace=*/true);
        maxImage->flipX = IsOnTheLeft();   // the dog's tail points to the edge of the map, and the speech bubble to the middle
        if (jumps) {
            maxAnimator->SetTrigger("Jump");
            co_yield Commands::WaitForSeconds(ToSeconds(waitFrames));   // the dog crouches
            if (!self) co_return;
            co_yield Commands::MoveTo(GetTransform(), GetSeat(*level), ToSeconds(jumpFrames), /*ease=*/{}, /*isLocalSpace=*/true);
            co_yield Commands::WaitForSeconds(ToSeconds(fallFrames));   // the dog lands
            if (!self) co_return;
        }
        GetTransform().SetLocalPosition(GetSeat(*level));
    }
    currentIndex = levelIndex;
    isMoving = false;
    PlaceBubble(map);
}

double CatchTheDog::GetMoveToTime(int levelIndex) const {
    if (currentIndex >= levelIndex) return 0;
    const int frames = (levelIndex - currentIndex + 1) * framesOfStep;
    return frames / 60;   // rounded down to whole seconds
}

bool CatchTheDog::IsOnTheLeft() const {
    const Engine::Transform* level = GetTransform().GetParent();
    return !level || level->GetLocalPosition().x < 0;
}

// In the dog challenge, a dog sits on the button of a level on the map. A speech bubble shows how much time is left to reach this
// level. Looks for a place where the bubble hides neither the number of a level, nor the player's avatar, which is further down.
void CatchTheDog::PlaceBubble(const LevelMapBehaviour& map) {
    for (Vector3 position = besideHead; position.y >= lowestY; position.y -= 2) {
        MoveBubble(position);
        if (!HidesNumber(map)) return;
    }
    MoveBubble(aboveHead);
}

// Moves the speech bubble to a position relative to the dog. In the right half of the map, mirrors the position and the bubble.
// Otherwise, the edge of the screen would cut off the bubble there.
void CatchTheDog::MoveBubble(Vector3 position) {
    const Vector3 mirroring = {IsOnTheLeft() ? 1.0f : -1.0f, 1, 1};
    textBubble->GetTransform().GetParent()->SetLocalPosition(position * mirroring);
    textBubble->flipX = !IsOnTheLeft();
    timeLeftText->GetTransform().SetLocalPosition(textPosition * mirroring);
}

// Returns true if the dog's speech bubble covers the number on the button of a level.
bool CatchTheDog::HidesNumber(const LevelMapBehaviour& map) const {
    return std::ranges::any_of(map.GetLevelButtons(), [this](const auto& level) {
        const Vector3 distance = timeLeftText->GetTransform().InverseTransformPoint(level->GetTransform().GetPosition());
        return std::abs(distance.x) < minDistanceX && distance.y < minDistanceAbove && distance.y > -minDistanceBelow;
    });
}

}  // namespace Corvex
