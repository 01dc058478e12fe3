#include "game/spare/TrailDotBehaviour.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector2;
using Engine::Vector3;

REGISTER_COMPONENT(TrailDotBehaviour)

namespace {

constexpr float FlyDuration = 0.3f, FlyDotScale = 0.8f, FlyDotEndScale = 0.15f;
constexpr float growDuration = 0.12f;   // in seconds; the dot shrinks during the rest of FlyDuration
constexpr int SortingOrder = 90;

}  // namespace

void TrailDotBehaviour::Describe(Engine::Fields& fields) { AUTHORED(fields, trailParticles, hitParticles); }

void TrailDotBehaviour::OnCreate() {
    dotRenderer = GetComponentInChildren<Engine::SpriteRenderer>(true);
    glowRenderer = GetObject().Find("Glow")->GetComponent<Engine::SpriteRenderer>();
}

CommandEnumerator TrailDotBehaviour::FlyToTarget(Vector3 target, Engine::Handle<Engine::Transform> specialFace) {
    trailParticles->Play();
    dotRenderer->SetSortingOrder(SortingOrder);
    glowRenderer->SetSortingOrder(SortingOrder + 1);
    Engine::Transform& place = GetTransform();
    place.SetPosition({Vector2(place.GetPosition()), target.z - 1});
    const Way way = FindWay(target, specialFace);
    co_yield Commands::Parallel(
        Commands::Sequence(Commands::ScaleTo(place, FlyDotScale, growDuration, Ease::InOutSin()),
                           Commands::ScaleTo(place, FlyDotEndScale, FlyDuration - growDuration, Ease::InOutSin())),
        Commands::AlphaTo(glowRenderer, 1, growDuration, Ease::InSin()),
        Commands::MoveAlongBezier(place, way.firstControl, way.secondControl, way.end, FlyDuration, Ease::InSin()));

    hitParticles->Play();
    LeaveBehind(*trailParticles, 5);
    LeaveBehind(*hitParticles, 10);
    GetObject().Destroy();
}

// The dot first flies to the height of the target, and then sideways. If there is a `specialFace`, the dot flies around that
// object in a curve instead.
TrailDotBehaviour::Way TrailDotBehaviour::FindWay(Vector3 target, const Engine::Handle<Engine::Transform>& specialFace) const {
    const Vector3 start = GetTransform().GetPosition();
    const Vector3 end = {target.x, target.y, start.z};
    if (!specialFace) return {{start.x, end.y, end.z}, {start.x, end.y, end.z}, end};
    const Vector3 way = end - start;
    const float length = glm::length(way);
    if (length < 0.00001f) return {start, start, end};
    const Vector3 ahead = way / length;
    Vector3 aside = std::max(ahead.y, 0.5f) * Vector3(-ahead.y, ahead.x, 0);
    if (glm::dot(aside, specialFace->GetPosition() - start) > 0) aside = -aside;
    return {start + aside, start + 0.3f * way + aside, end};
}

void TrailDotBehaviour::LeaveBehind(Engine::ParticleEmitter& particles, double seconds) {
    particles.GetTransform().SetParent(nullptr);
    particles.GetObject().Destroy(seconds);
}

}  // namespace Corvex
