#include "game/maps/MainScreenRewardItem.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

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
    AUTHORED(fields, icon, itemTemplate, quantityText, rewardAnimation, curve, spriteIcons);
    fields.AddMethod("PlayTrailAnimation", &MainScreenRewardItem::PlayTrailAnimation);
}

void MainScreenRewardItem::Setup(Reward newReward) {
    reward = std::move(newReward);
    icon->SetSprite(spriteIcons.at(static_cast<std::size_t>(reward.type)));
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

// After a won level, small pictures of each reward fly from a tile to the reward's counter. Computes their path, which is a curve.
void MainScreenRewardItem::PrepareFlight() {
    const Vector3 start = icon->GetTransform().GetPosition();
    const Vector3 end = reward.trailEnd ? reward.trailEnd->GetPosition() : start;
    // Most pictures tilt to the left or right while they fly, towards their counter.
    rotationInFlight = GetRotationInFlight(GetTransform().InverseTransformPoint(end).x);

    // The further the counter is from the middle of the screen, the more the path bends: to one side if the counter is on the left,
    // and to the other side if it is on the right. The path of gold always bends fully.
    const float side = std::clamp(end.x, -1.0f, 1.0f);   // from -1 on the left to 1 on the right; the middle of the screen is 0
    BendCurve(end, /*straightWay=*/end - start, /*degrees=*/maxBend * (reward.type == RewardType::Gold ? 1 : side));
    path.clear();
    for (int i = 0; i <= pathSteps; ++i) path.push_back(curve->GetPointAt(static_cast<float>(i) / pathSteps));
}

// Sets the points of `curve`, which leads from this reward to `end`. The curve leaves the straight way at the given angle, and
// returns to it at the same angle.
void MainScreenRewardItem::BendCurve(Vector3 end, Vector3 straightWay, float degrees) {
    const Engine::Transform& origin = curve->GetTransform();
    const auto toLocalDirection = [&](Vector3 direction) { return origin.InverseTransformPoint(origin.GetPosition() + direction); };
    const Vector3 halfWay = straightWay * 0.5f;   // length of both handles of this Bézier curve: the longer, the wider it bends
    curve->points = {{.position = {0, 0, 0}}, {.position = origin.InverseTransformPoint(end)}};
    curve->points[0].after = toLocalDirection(Rotate(halfWay, degrees));
    curve->points[1].before = toLocalDirection(-Rotate(halfWay, -degrees));
}

// After a won level, rewards fly to their counters on the map. Returns by how many degrees a reward turns on the way. `counterX` is
// negative if the counter is to the left of the place where the reward starts.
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
// counter. Lets them take off one after another, and moves those that are flying.
void MainScreenRewardItem::OnUpdate() {
    if (!trailStarted || TrailAnimationHasFinished()) return;
    secondsSinceStart += Engine::Clock::GetDelta();
    const double interval = takeOffDuration / std::max(reward.count, 1);
    while (launched < reward.count && secondsSinceStart >= holdBeforeTrail + launched * interval) LaunchNextPiece();

    std::size_t stillFlying = 0;
    for (std::size_t i = 0; i < flyingPieces.size(); ++i) {
        const Piece piece = flyingPieces[i];
        const auto share = static_cast<float>((secondsSinceStart - piece.launchedAt) / flightDuration);
        if (share < 1) {
            Move(piece, share);
            flyingPieces[stillFlying] = piece;
            ++stillFlying;
        } else {
            piece.image->GetObject().Destroy();
            Arrive();
        }
    }
    flyingPieces.resize(stillFlying);
}

// After a won level, a tile on the map shows each reward, and small pictures of the reward fly from there to its counter, one after
// another. Creates the next of these pictures, which then takes off. The tile is empty after the last one.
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
