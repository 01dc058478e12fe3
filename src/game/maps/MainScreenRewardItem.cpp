#include "game/maps/MainScreenRewardItem.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/streak/StreakEventLook.h"

namespace Corvex {

using Engine::Vector3;

REGISTER_COMPONENT(MainScreenRewardItem)

namespace {

constexpr int pathSteps = 32;
constexpr float maxBend = 45;            // degrees between the straight line and the start of the curve
constexpr double holdBeforeTrail = 0.2;
constexpr float shrinking = 0.6f;        // how much smaller a piece becomes in flight
constexpr float starRotation = -90, tilt = 35;   // degrees

Vector3 Rotate(Vector3 direction, float degrees) {
    const float angle = glm::radians(degrees), cosine = std::cos(angle), sine = std::sin(angle);
    return {direction.x * cosine - direction.y * sine, direction.x * sine + direction.y * cosine, direction.z};
}

}  // namespace

void MainScreenRewardItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, icon, itemTemplate, quantityText, rewardAnimation, curve, spriteIcons);
    fields.AddMethod("PlayTrailAnimation", &MainScreenRewardItem::PlayTrailAnimation);
}

void MainScreenRewardItem::Setup(Reward newReward) {
    reward = std::move(newReward);
    icon->SetSprite(spriteIcons.at(static_cast<std::size_t>(reward.type)));
    StreakEventLook::ApplySkin(GetObject());   // in winter, the lighthouse has snow, as on its button
    quantityText->SetText(fmt::to_string(reward.count));
}

void MainScreenRewardItem::PlayAnimation() {
    const char* clip = IsMain() ? "ReceiveRewardMain" : "ReceiveRewardAdditional";
    rewardAnimation->Play(clip);
    if (!rewardAnimation->HasEvent(clip, "PlayTrailAnimation")) PlayTrailAnimation();   // usually called by the tile's animation
}

// Lets the reward fly from its tile to its counter.
void MainScreenRewardItem::PlayTrailAnimation() {
    if (std::exchange(trailStarted, true)) return;
    PrepareFlight();
    if (trailBegins) trailBegins();
}

// After a won level, a tile on the map shows each reward, and small pictures of the reward fly from there to its counter. Called
// before they take off. Computes their path, which is a curve, and how far they turn on the way.
void MainScreenRewardItem::PrepareFlight() {
    const Vector3 start = icon->GetTransform().GetPosition();
    const Vector3 end = reward.trailEnd ? reward.trailEnd->GetPosition() : start;
    const Vector3 endSeenFromTile = GetTransform().InverseTransformPoint(end);
    rotationInFlight = GetRotationInFlight(endSeenFromTile.x);   // depends on whether the counter is to the left or to the right
    const float bend = GetBend(/*counterX=*/end.x);   // paths to the sides of the screen bend more than those to its middle
    BendCurve(end, /*straightWay=*/end - start, bend);
    path.clear();
    for (int i = 0; i <= pathSteps; ++i) path.push_back(curve->GetPointAt(static_cast<float>(i) / pathSteps));
}

// After a won level, rewards fly to their counters on curved paths. Returns by how many degrees such a path differs from the
// straight way at its start. The further the counter is from the middle of the screen, the more the path bends. `counterX` is the
// position of the counter: 0 is the middle of the screen.
float MainScreenRewardItem::GetBend(float counterX) const {
    if (reward.type == RewardType::Gold) return maxBend;
    const float side = std::clamp(counterX, -1.0f, 1.0f);   // paths to the left bend in the other direction
    return maxBend * side;
}

// After a won level, rewards fly to their counters on curved paths. Sets the points of such a curve, which leads to `end`. It
// leaves the straight way at the given angle, and comes back to it at the same angle.
void MainScreenRewardItem::BendCurve(Vector3 end, Vector3 straightWay, float degrees) {
    const Engine::Transform& origin = curve->GetTransform();
    const auto toLocalDirection = [&](Vector3 direction) { return origin.InverseTransformPoint(origin.GetPosition() + direction); };
    curve->points = {{.position = {0, 0, 0}}, {.position = origin.InverseTransformPoint(end)}};
    // The handles of a Bézier curve pull it to the side: `after` behind its first point, and `before` in front of its last one.
    const Vector3 handle = straightWay * 0.5f;
    curve->points[0].after = toLocalDirection(Rotate(handle, degrees));
    curve->points[1].before = toLocalDirection(-Rotate(handle, -degrees));
}

// After a won level, rewards fly to their counters on the map. Returns by how many degrees a reward turns on the way. Stars turn by
// a quarter, and most others tilt towards their counter. `counterX` is negative if the counter is to the left of the start.
float MainScreenRewardItem::GetRotationInFlight(float counterX) const {
    switch (reward.type) {
        case RewardType::Star: return starRotation;
        case RewardType::Gold:
        case RewardType::PiggyGold:
        case RewardType::Souvenir:
        case RewardType::Watermark: return 0;
        default:   // tilts towards the counter
            if (counterX < 0) return tilt;
            return counterX > 0 ? -tilt : 0;
    }
}

Vector3 MainScreenRewardItem::GetPositionOnPath(float share) const {
    const float steps = std::clamp(share, 0.0f, 1.0f) * pathSteps;
    const int lastStep = std::min(static_cast<int>(steps), pathSteps - 1);
    return glm::mix(path[lastStep], path[lastStep + 1], steps - static_cast<float>(lastStep));
}

// After a won level, a tile on the map shows each reward. Small pictures of the reward, called pieces, fly from there to its
// counter, one after another. Updates this animation in each frame.
void MainScreenRewardItem::OnUpdate() {
    if (!trailStarted || TrailAnimationHasFinished()) return;
    secondsSinceStart += Engine::Clock::GetDelta();
    const double interval = takeOffDuration / std::max(reward.count, 1);   // between two pieces
    while (launched < reward.count && secondsSinceStart >= holdBeforeTrail + launched * interval) LaunchNextPiece();
    MoveFlyingPieces();
}

// After a won level, small pictures of each reward, called pieces, fly to its counter. Moves them, and removes those that have
// arrived.
void MainScreenRewardItem::MoveFlyingPieces() {
    int arrivedNow = 0;
    for (const Piece& piece : flyingPieces) {
        const auto share = static_cast<float>((secondsSinceStart - piece.launchedAt) / flightDuration);   // of the way
        if (share < 1) {
            Move(piece, share);
        } else {
            piece.image->GetObject().Destroy();
            ++arrivedNow;
            Arrive();   // lets the counter count the piece
        }
    }
    // All pieces fly for the same time. So those that have taken off first are at the start of the list, and arrive first.
    flyingPieces.erase(flyingPieces.begin(), flyingPieces.begin() + arrivedNow);
}

// After a won level, a tile on the map shows each reward, and small pictures of the reward fly from there to its counter, one after
// another. Creates the next of these pictures at the start of its way. After the last one, the tile is empty.
void MainScreenRewardItem::LaunchNextPiece() {
    ++launched;
    auto& image = *Engine::SceneObject::Instantiate(itemTemplate->GetObject(), &GetTransform()).GetComponent<Engine::Image>();
    image.GetObject().SetLayer(GetObject().GetLayer());
    image.SetSprite(icon->GetSprite());
    image.GetTransform().SetPosition(path.front());
    image.GetObject().SetActive(true);
    flyingPieces.push_back({image, /*launchedAt=*/secondsSinceStart});
    const bool wasLastPiece = launched == reward.count;
    if (wasLastPiece) {
        icon->SetEnabled(false);
        quantityText->SetEnabled(false);
    }
}

// Moves a flying piece of the reward along its path. `share` is 0 at the start of the path, and 1 at its end.
void MainScreenRewardItem::Move(const Piece& piece, float share) const {
    Engine::Transform& transform = piece.image->GetTransform();
    transform.SetPosition(GetPositionOnPath(share));
    transform.SetLocalScale(Vector3(1 - shrinking * share));
    transform.SetLocalEuler({0, 0, rotationInFlight * share});
}

// Called when a piece of the reward has reached its counter. The callbacks let the counter count up, for example.
void MainScreenRewardItem::Arrive() {
    ++arrived;
    if (reward.onArrival) reward.onArrival();
    if (arrived == 1 && reward.onFirstArrival) reward.onFirstArrival();
    if (arrived == reward.count && reward.onLastArrival) reward.onLastArrival();
}

}  // namespace Corvex
