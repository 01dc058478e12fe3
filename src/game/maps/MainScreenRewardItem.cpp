#include "game/maps/MainScreenRewardItem.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

using Engine::Vector3;

REGISTER_COMPONENT(MainScreenRewardItem)

namespace {

constexpr int pathSteps = 32;
constexpr float bow = 45;                // degrees between the straight line and the start of the curve
constexpr double holdBeforeTrail = 0.2;
constexpr float shrinking = 0.6f;        // how much smaller a piece becomes in flight
constexpr float starTurn = -90, lean = 35;   // degrees

Vector3 Turn(Vector3 direction, float degrees) {
    const float angle = glm::radians(degrees), cosine = std::cos(angle), sine = std::sin(angle);
    return {direction.x * cosine - direction.y * sine, direction.x * sine + direction.y * cosine, direction.z};
}

}  // namespace

void MainScreenRewardItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, icon, itemTemplate, quantityText, rewardAnimation, curve, spriteIcons);
    fields.Method("PlayTrailAnimation", &MainScreenRewardItem::PlayTrailAnimation);
}

void MainScreenRewardItem::Setup(Reward newReward) {
    reward = std::move(newReward);
    const auto index = static_cast<std::size_t>(reward.type);
    if (index < spriteIcons.size()) icon->SetSprite(spriteIcons[index]);
    quantityText->SetText(fmt::to_string(reward.count));
}

void MainScreenRewardItem::PlayAnimation() {
    const char* clip = IsMain() ? "ReceiveRewardMain" : "ReceiveRewardAdditional";
    rewardAnimation->Play(clip);
    if (!rewardAnimation->HasEvent(clip, "PlayTrailAnimation")) PlayTrailAnimation();   // usually called by the tile's animation
}

void MainScreenRewardItem::PlayTrailAnimation() {
    if (std::exchange(trailStarted, true)) return;
    DrawCurve();
    if (trailBegins) trailBegins();
}

// The further the counter is from the middle of the screen, the more the curve bends. For gold it always bends fully.
void MainScreenRewardItem::DrawCurve() {
    const Vector3 start = icon->GetTransform().GetPosition();
    const Vector3 end = reward.trailEnd ? reward.trailEnd->GetPosition() : start;
    const float side = reward.type == RewardType::Gold ? 1 : std::clamp(end.x, -1.0f, 1.0f);
    const Vector3 way = end - start;
    const Vector3 handle = way * 0.5f;
    turn = GetTurn(GetTransform().InverseTransformPoint(end).x);
    path.clear();
    curve->points = {{.position = {0, 0, 0}}, {.position = curve->GetTransform().InverseTransformPoint(end)}};
    const auto toLocal = [this](Vector3 direction) {
        return curve->GetTransform().InverseTransformPoint(curve->GetTransform().GetPosition() + direction);
    };
    curve->points[0].after = toLocal(Turn(handle, side * bow));
    curve->points[1].before = toLocal(-Turn(handle, -side * bow));
    for (int i = 0; i <= pathSteps; ++i) path.push_back(curve->GetPointAt(static_cast<float>(i) / pathSteps));
}

// Stars roll. Most other pieces tilt towards their counter.
float MainScreenRewardItem::GetTurn(float endX) const {
    switch (reward.type) {
        case RewardType::Star: return starTurn;
        case RewardType::Gold:
        case RewardType::PiggyGold:
        case RewardType::Souvenir:
        case RewardType::Watermark: return 0;
        default: return endX < 0 ? lean : endX > 0 ? -lean : 0;
    }
}

Vector3 MainScreenRewardItem::GetPlace(float share) const {
    const float at = std::clamp(share, 0.0f, 1.0f) * pathSteps;
    const int step = std::min(static_cast<int>(at), pathSteps - 1);
    return glm::mix(path[step], path[step + 1], at - static_cast<float>(step));
}

void MainScreenRewardItem::OnUpdate() {
    if (!trailStarted || TrailAnimationHasFinished()) return;
    trailTime += Engine::Clock::GetDelta();
    const double interval = trailDuration / std::max(reward.count, 1);
    while (launched < reward.count && trailTime >= holdBeforeTrail + launched * interval) Launch();

    std::size_t flying = 0;
    for (std::size_t i = 0; i < fliers.size(); ++i) {
        const Flier flier = fliers[i];
        const auto share = static_cast<float>((trailTime - flier.launchedAt) / trailDuration);
        if (share < 1) {
            Move(flier, share);
            fliers[flying++] = flier;
        } else {
            flier.image->GetObject().Destroy();
            Arrive();
        }
    }
    fliers.resize(flying);
}

// Lets the next piece take off. After the last piece has taken off, hides the icon on the tile.
void MainScreenRewardItem::Launch() {
    ++launched;
    auto& image = *Engine::SceneObject::Instantiate(itemTemplate->GetObject(), &GetTransform()).GetComponent<Engine::Image>();
    image.GetObject().SetLayer(GetObject().GetLayer());
    image.SetSprite(icon->GetSprite());
    image.GetTransform().SetPosition(path.front());
    image.GetObject().SetActive(true);
    fliers.push_back({image, trailTime});
    if (launched == reward.count) {
        icon->SetEnabled(false);
        quantityText->SetEnabled(false);
    }
}

void MainScreenRewardItem::Move(const Flier& flier, float share) const {
    Engine::Transform& place = flier.image->GetTransform();
    place.SetPosition(GetPlace(share));
    place.SetLocalScale(Vector3(1 - shrinking * share));
    place.SetLocalEuler({0, 0, turn * share});
}

void MainScreenRewardItem::Arrive() {
    ++arrived;
    if (reward.onArrival) reward.onArrival();
    if (arrived == 1 && reward.onFirstArrival) reward.onFirstArrival();
    if (arrived == reward.count && reward.onLastArrival) reward.onLastArrival();
}

}  // namespace Corvex
