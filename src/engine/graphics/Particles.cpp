#include "engine/graphics/Particles.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Batch.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {
namespace {

float Pick(Span span) { return Random::Range(span.from, span.to); }

Vector2 GetDirection(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

}  // namespace

REGISTER_COMPONENT(ParticleEmitter)
REGISTER_COMPONENT(Trail)

// Reads a range of numbers from a template: "1 2", or "1" if both ends are equal.
bool FieldText<Span>::Read(const FieldSource& source, Span& value) {
    float ends[2] = {};
    const bool hasTwoNumbers = ReadNumbers(source.text, ends, 2);
    if (!hasTwoNumbers && !ReadNumbers(source.text, ends, 1)) return false;
    value = {ends[0], hasTwoNumbers ? ends[1] : ends[0]};
    return true;
}

void ParticleEmitter::Describe(Fields& fields) {
    Graphic::Describe(fields);
    LIST_FIELDS(fields, sprite, playsOnEnable, loops, isInLocalSpace, delay, duration, rate, burst, maximum, lifetime, speed, size,
                spin, startRotation, direction, spread, area, gravity, drag, startColor, endColor, sizeOverLife);
    fields.AddMethod("Play", &ParticleEmitter::Play);
    fields.AddMethod("Stop", &ParticleEmitter::Stop);
    fields.AddMethod("Clear", &ParticleEmitter::Clear);
    fields.AddMethod("Emit", &ParticleEmitter::Emit);
}

// Some objects only get their parent, and with it their place and size on the screen, just after they were created and enabled.
// Particles that began now would keep the wrong size. So they only begin with the next update.
void ParticleEmitter::OnEnable() {
    if (!playsOnEnable) return;
    constexpr float untilNextUpdate = 1e-6f;
    isPlaying = true;
    playedFor = -std::max(delay, untilNextUpdate);   // EmitDue() emits the first particles when this is over
    dueParticles = 0;
}

// Starts to emit particles, which are small pictures that move and fade, such as sparks.
void ParticleEmitter::Play() {
    isPlaying = true;
    playedFor = -delay;   // in seconds; negative until the delay is over
    dueParticles = 0;
    const bool startsNow = delay <= 0;
    if (startsNow) Emit(burst);   // after a delay, EmitDue() does this
}

void ParticleEmitter::Stop() { isPlaying = false; }
void ParticleEmitter::Clear() { particles.clear(); }

// Returns the length of one unit of the emitter, in the units that its particles use.
float ParticleEmitter::GetUnit() const {
    return isInLocalSpace ? 1 : glm::length(GetTransform().TransformVector({0, 1, 0}));
}

// Adds particles, which are small pictures that move and fade, such as sparks. They begin at random places of the emitter's area,
// and have random sizes, speeds and so on, within the limits that were set for this emitter.
void ParticleEmitter::Emit(int count) {
    // Particles use world coordinates, so that they stay where they are when the emitter moves. If isInLocalSpace is set, they
    // follow it.
    const Affine toParticleSpace = isInLocalSpace ? Affine{} : GetTransform().GetToWorld();
    const float unit = GetUnit();   // one unit of the emitter, in the units that its particles use
    count = std::min(count, maximum - static_cast<int>(particles.size()));   // not more than `maximum` at the same time
    for (int i = 0; i < count; ++i) {
        const Vector2 start = {Random::Range(-0.5f, 0.5f) * area.x, Random::Range(-0.5f, 0.5f) * area.y};
        const Vector2 velocity = GetDirection(direction + Random::Range(-0.5f, 0.5f) * spread) * Pick(speed);
        const float seconds = Pick(lifetime);
        particles.push_back({.position = toParticleSpace * Vector3(start, 0),
                             .velocity = toParticleSpace.linear * Vector3(velocity, 0),
                             .rotation = Pick(startRotation),
                             .spin = Pick(spin),
                             .size = Pick(size) * unit,
                             .secondsLeft = seconds,
                             .lifetime = seconds,
                             .color = startColor});
    }
    if (count > 0) born(count);
}

// Called in each frame while the emitter is playing. Emits the particles that are due: `rate` per second, and `burst` more at the
// start and at each repetition.
void ParticleEmitter::EmitDue(float seconds) {
    const bool wasWaiting = playedFor < 0;   // until the end of its delay, or for this first update after OnEnable()
    playedFor += seconds;
    const bool isWaiting = playedFor < 0;
    if (isWaiting) return;
    if (wasWaiting) Emit(burst);   // otherwise, Play() has already done this

    dueParticles += rate * seconds;   // often less than one particle; the fraction is kept for the next frames
    const int count = static_cast<int>(dueParticles);
    dueParticles -= static_cast<float>(count);
    Emit(count);

    if (playedFor < duration) return;
    if (loops) {
        playedFor -= duration;
        Emit(burst);
    } else {
        isPlaying = false;
    }
}

// Called in each frame. Moves all particles, removes those whose time is over, and emits new ones. Particles are small pictures,
// such as sparks.
void ParticleEmitter::OnUpdate() {
    const auto seconds = static_cast<float>(Clock::GetDelta());
    for (Particle& each : particles) each.secondsLeft -= seconds;
    const auto deadCount = std::erase_if(particles, [](const Particle& each) { return each.secondsLeft <= 0; });

    const float addedFallingSpeed = gravity * GetUnit() * seconds;
    const float keptSpeed = std::exp(-drag * seconds);   // the air slows particles down; this share of their speed is left
    for (Particle& each : particles) {
        each.velocity = each.velocity * keptSpeed - Vector3(0, addedFallingSpeed, 0);
        each.position += each.velocity * seconds;
        each.rotation += each.spin * seconds;
        each.color = Lerp(endColor, startColor, each.secondsLeft / each.lifetime);
    }
    if (deadCount > 0) died(static_cast<int>(deadCount));
    if (isPlaying) EmitDue(seconds);
}

Rect ParticleEmitter::GetLocalBounds() const { return {}; }   // particles can't be touched

// Draws each particle as a small picture with its own size, rotation and colour.
void ParticleEmitter::Draw(Batch& batch) {
    if (!isInLocalSpace) batch.UseWorldSpace();
    const Vector2 shape = sprite ? sprite->size / std::max(sprite->size.x, sprite->size.y) : Vector2(1);   // the longer side is 1
    for (const Particle& each : particles) {
        const float age = 1 - each.secondsLeft / each.lifetime;
        const float halfSize = each.size * 0.5f * (sizeOverLife.IsEmpty() ? 1 : sizeOverLife.Evaluate(age));
        const Vector2 right = GetDirection(each.rotation) * halfSize, up = {-right.y, right.x}, center = each.position;
        std::array<Batch::Corner, 4> corners;
        constexpr Vector2 shares[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        for (int i = 0; i < 4; ++i) {
            const Vector2 place = (shares[i] * 2.0f - 1.0f) * shape;
            corners[i] = {center + right * place.x + up * place.y, shares[i], each.color};
        }
        batch.DrawPolygon(sprite.get(), corners);
    }
}

void Trail::Describe(Fields& fields) {
    Graphic::Describe(fields);
    LIST_FIELDS(fields, sprite, lifetime, startWidth, endWidth, endColor, isEmitting);
}

void Trail::Clear() { points.clear(); }

Rect Trail::GetLocalBounds() const { return {}; }

// Remembers where the object was, to draw a ribbon behind it. Forgets positions after `lifetime` seconds.
void Trail::OnLateUpdate() {
    const auto seconds = static_cast<float>(Clock::GetDelta());
    for (Point& point : points) point.age += seconds;
    std::erase_if(points, [this](const Point& point) { return point.age > lifetime; });
    const Vector3 position = GetTransform().GetPosition();
    if (isEmitting && (points.empty() || points.back().position != position)) points.push_back({position, 0});
}

// Draws a ribbon behind a moving object, through its last positions. The ribbon becomes narrower and fades towards its end.
void Trail::Draw(Batch& batch) {
    if (points.size() < 2) return;
    const float unit = glm::length(GetTransform().TransformVector({0, 1, 0}));   // length of one unit of the trail in the world
    batch.UseWorldSpace();   // the ribbon stays where the object was
    std::array<Batch::Corner, 2> before;   // both edges of the ribbon at the position before
    for (std::size_t i = 0; i < points.size(); ++i) {
        const float age = std::min(points[i].age / lifetime, 1.0f);   // 0 for new positions, 1 at the end of the ribbon
        const Vector2 toEdge = GetSide(i) * (0.5f * unit * (startWidth + (endWidth - startWidth) * age));
        const Color tint = Lerp(Color::White(), endColor, age);
        const Vector2 middle = points[i].position;
        const std::array<Batch::Corner, 2> here = {
            {{middle - toEdge, {1 - age, 0}, tint}, {middle + toEdge, {1 - age, 1}, tint}}};
        if (i > 0) batch.DrawPolygon(sprite.get(), std::array{before[0], here[0], here[1], before[1]});
        before = here;
    }
}

// Returns the direction from the middle of the ribbon to its edge, at one of its points. It is at a right angle to the movement of
// the object there, and has the length 1.
Vector2 Trail::GetSide(std::size_t index) const {
    const Vector2 previous = points[index > 0 ? index - 1 : 0].position;
    const Vector2 next = points[std::min(index + 1, points.size() - 1)].position;
    const Vector2 movement = next - previous;
    const float length = glm::length(movement);
    return length > 0 ? Vector2(-movement.y, movement.x) / length : Vector2(0, 1);
}

}  // namespace Engine
