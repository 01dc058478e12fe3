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
constexpr double secondsToFadeTrail = 5, secondsToFadeHit = 10;   // enough for the last particles to disappear

}  // namespace

void TrailDotBehaviour::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, trailParticles, hitParticles); }

void TrailDotBehaviour::OnCreate() {
    dotRenderer = GetComponentInChildren<Engine::SpriteRenderer>(/*withInactive=*/true);
    glowRenderer = GetObject().Find("Glow")->GetComponent<Engine::SpriteRenderer>();
}

// This object is a glowing dot with a trail of sparks. It flies to a target on the screen, and bursts there. If `obstacle` isn't
// null, the dot flies around that object.
CommandEnumerator TrailDotBehaviour::FlyToTarget(Vector3 target, Engine::Handle<Engine::Transform> obstacle) {
    trailParticles->Play();
    dotRenderer->SetSortingOrder(SortingOrder);   // above most other objects
    glowRenderer->SetSortingOrder(SortingOrder + 1);
    Engine::Transform& dot = GetTransform();
    dot.SetPosition({Vector2(dot.GetPosition()), target.z - 1});   // in front of the target
    const Path path = FindPath(target, obstacle);
    // While the dot flies, it first grows, and then shrinks.
    co_yield Commands::Parallel(
        Commands::Sequence(Commands::ScaleTo(dot, FlyDotScale, growDuration, Ease::InOutSin()),
                           Commands::ScaleTo(dot, FlyDotEndScale, FlyDuration - growDuration, Ease::InOutSin())),
        Commands::AlphaTo(glowRenderer, 1, growDuration, Ease::InSin()),
        Commands::MoveAlongBezier(dot, path.firstControl, path.secondControl, path.end, FlyDuration, Ease::InSin()));

    hitParticles->Play();
    // The dot is destroyed now, but its sparks stay until they have faded.
    LeaveBehind(*trailParticles, secondsToFadeTrail);
    LeaveBehind(*hitParticles, secondsToFadeHit);
    GetObject().Destroy();
}

// This class is a glowing dot that flies across the screen to a target. Returns its path, a Bezier curve. If there is an obstacle,
// the path leads around it.
TrailDotBehaviour::Path TrailDotBehaviour::FindPath(Vector3 target, const Engine::Handle<Engine::Transform>& obstacle) const {
    const Vector3 start = GetTransform().GetPosition();
    const Vector3 end = {target.x, target.y, start.z};   // the dot keeps its own depth
    if (obstacle) return FindPathAround(obstacle->GetPosition(), start, end);
    // Both control points are level with the target, above or below the dot. So it first flies up or down, and then sideways.
    const Vector3 corner = {start.x, end.y, end.z};
    return {.firstControl = corner, .secondControl = corner, .end = end};
}

// Returns a path around an obstacle, as a Bezier curve. Its two control points pull the dot to the side without the obstacle. They
// are beside the start, and beside the point after 30 % of the way. So the dot first flies aside, and then towards its target.
TrailDotBehaviour::Path TrailDotBehaviour::FindPathAround(Vector3 obstacle, Vector3 start, Vector3 end) {
    const Vector3 startToEnd = end - start;
    const float distance = glm::length(startToEnd);
    const bool isAtTarget = distance < 0.00001f;   // there is no direction then
    if (isAtTarget) return {.firstControl = start, .secondControl = start, .end = end};

    const Vector3 direction = startToEnd / distance;
    const float curveWidth = std::max(direction.y, 0.5f);   // from 0.5 to 1, the widest if the dot flies straight up
    Vector3 sideways = curveWidth * Vector3(-direction.y, direction.x, 0);
    const bool isTowardsObstacle = glm::dot(sideways, obstacle - start) > 0;
    if (isTowardsObstacle) sideways = -sideways;
    return {.firstControl = start + sideways, .secondControl = start + 0.3f * startToEnd + sideways, .end = end};
}

// Keeps the particles in the scene for some seconds after the dot was destroyed.
void TrailDotBehaviour::LeaveBehind(Engine::ParticleEmitter& particles, double seconds) {
    particles.GetTransform().SetParent(nullptr);
    particles.GetObject().Destroy(seconds);
}

}  // namespace Corvex
