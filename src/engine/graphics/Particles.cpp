#include "engine/graphics/Particles.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Batch.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {
namespace {

float Pick(Span span) { return Random::Range(span.from, span.to); }

Vector2 GetWay(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

}  // namespace

REGISTER_COMPONENT(ParticleEmitter)
REGISTER_COMPONENT(Trail)

bool FieldText<Span>::Read(const FieldSource& source, Span& value) {
    if (ReadNumbers(source.text, &value.from, 2)) return true;
    const bool isOne = ReadNumbers(source.text, &value.from, 1);
    value.to = value.from;
    return isOne;
}

void ParticleEmitter::Describe(Fields& fields) {
    Graphic::Describe(fields);
    AUTHORED(fields, sprite, playsOnEnable, loops, isInLocalSpace, delay, duration, rate, burst, maximum, lifetime, speed,
             size, spin, startRotation, direction, spread, area, gravity, drag, startColor, endColor, sizeOverLife);
    fields.Method("Play", &ParticleEmitter::Play);
    fields.Method("Stop", &ParticleEmitter::Stop);
    fields.Method("Clear", &ParticleEmitter::Clear);
    fields.Method("Emit", &ParticleEmitter::Emit);
}

void ParticleEmitter::OnEnable() {
    if (playsOnEnable) Play();
}

void ParticleEmitter::Play() {
    isPlaying = true;
    playedFor = -delay;
    owed = 0;
    if (delay <= 0) Emit(burst);
}

void ParticleEmitter::Stop() { isPlaying = false; }
void ParticleEmitter::Clear() { particles.clear(); }

float ParticleEmitter::GetUnit() const {
    return isInLocalSpace ? 1 : glm::length(GetTransform().TransformVector({0, 1, 0}));
}

void ParticleEmitter::Emit(int count) {
    const Affine toSpace = isInLocalSpace ? Affine{} : GetTransform().GetToWorld();
    const float unit = GetUnit();
    count = std::min(count, maximum - static_cast<int>(particles.size()));
    for (int i = 0; i < count; ++i) {
        const Vector2 start = {Random::Range(-0.5f, 0.5f) * area.x, Random::Range(-0.5f, 0.5f) * area.y};
        const Vector2 way = GetWay(direction + Random::Range(-0.5f, 0.5f) * spread) * Pick(speed);
        const float life = Pick(lifetime);
        particles.push_back({toSpace * Vector3(start, 0), toSpace.linear * Vector3(way, 0), Pick(startRotation),
                             Pick(spin), Pick(size) * unit, life, life, startColor});
    }
    if (count > 0) born(count);
}

void ParticleEmitter::EmitDue(float seconds) {
    const bool isWaiting = playedFor < 0;
    playedFor += seconds;
    if (playedFor < 0) return;
    if (isWaiting) Emit(burst);
    owed += rate * seconds;
    const int due = static_cast<int>(owed);
    owed -= static_cast<float>(due);
    Emit(due);
    if (playedFor < duration) return;
    if (loops) {
        playedFor -= duration;
        Emit(burst);
    } else {
        isPlaying = false;
    }
}

void ParticleEmitter::OnUpdate() {
    const auto seconds = static_cast<float>(Clock::GetDelta());
    const float fall = gravity * GetUnit() * seconds, kept = std::exp(-drag * seconds);
    const auto over = std::erase_if(particles, [&](Particle& each) { return (each.lifetime -= seconds) <= 0; });
    for (Particle& each : particles) {
        each.velocity = each.velocity * kept - Vector3(0, fall, 0);
        each.position += each.velocity * seconds;
        each.rotation += each.spin * seconds;
        each.color = Lerp(endColor, startColor, each.lifetime / each.startLifetime);
    }
    if (over > 0) died(static_cast<int>(over));
    if (isPlaying) EmitDue(seconds);
}

Rect ParticleEmitter::GetLocalBounds() const { return {}; }   // particles can't be touched

void ParticleEmitter::Draw(Batch& batch) {
    if (!isInLocalSpace) batch.UseWorldSpace();
    const Vector2 shape = sprite ? sprite->size / std::max(sprite->size.x, sprite->size.y) : Vector2(1);
    for (const Particle& each : particles) {
        const float age = 1 - each.lifetime / each.startLifetime;
        const float half = each.size * 0.5f * (sizeOverLife.IsEmpty() ? 1 : sizeOverLife.Evaluate(age));
        const Vector2 right = GetWay(each.rotation) * half, up = {-right.y, right.x}, center = each.position;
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
    AUTHORED(fields, sprite, lifetime, startWidth, endWidth, endColor, isEmitting);
}

void Trail::Clear() { points.clear(); }

Rect Trail::GetLocalBounds() const { return {}; }

void Trail::OnLateUpdate() {
    const auto seconds = static_cast<float>(Clock::GetDelta());
    for (Point& point : points) point.age += seconds;
    std::erase_if(points, [this](const Point& point) { return point.age > lifetime; });
    const Vector3 position = GetTransform().GetPosition();
    if (isEmitting && (points.empty() || points.back().position != position)) points.push_back({position, 0});
}

void Trail::Draw(Batch& batch) {
    if (points.size() < 2) return;
    const float unit = glm::length(GetTransform().TransformVector({0, 1, 0}));
    batch.UseWorldSpace();
    std::array<Batch::Corner, 2> before;   // where the previous part of the ribbon ended
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vector2 way = points[std::min(i + 1, points.size() - 1)].position - points[i > 0 ? i - 1 : 0].position;
        const float length = glm::length(way), age = std::min(points[i].age / lifetime, 1.0f);
        const Vector2 side = length > 0 ? Vector2(-way.y, way.x) / length : Vector2(0, 1);
        const Vector2 edge = side * (0.5f * unit * (startWidth + (endWidth - startWidth) * age));
        const Color tint = Lerp(Color::White(), endColor, age);
        const Vector2 place = points[i].position;
        const std::array<Batch::Corner, 2> here = {
            {{place - edge, {1 - age, 0}, tint}, {place + edge, {1 - age, 1}, tint}}};
        if (i > 0) batch.DrawPolygon(sprite.get(), std::array{before[0], here[0], here[1], before[1]});
        before = here;
    }
}

}  // namespace Engine
