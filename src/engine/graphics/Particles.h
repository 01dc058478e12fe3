#pragma once

#include <vector>

#include "engine/animation/Curve.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

struct Span {
    float from = 0, to = 0;   // written as "1 2", or "1" if both are equal
};

template <>
struct FieldText<Span> {
    static bool Read(const FieldSource& source, Span& value);
};

// Emits small pictures that move and fade. Lengths are in the emitter's own units. If the emitter moves, existing
// particles don't follow it, unless isInLocalSpace is set.
class ParticleEmitter : public Graphic {
public:
    void Play();
    void Stop();   // doesn't remove existing particles
    void Clear();
    void Emit(int count);

    Event<int> born, died;   // pass the number of particles

    SpriteRef sprite;
    bool playsOnEnable = false, loops = false, isInLocalSpace = false;
    float delay = 0;      // seconds between Play() and the first particle
    float duration = 1;   // seconds after which it stops, or starts again if `loops` is set
    float rate = 10;      // particles per second
    int burst = 0;        // additional particles at the start, and at each repetition
    int maximum = 200;
    Span lifetime = {1, 1}, speed = {1, 1}, size = {0.2f, 0.2f}, spin = {0, 0}, startRotation = {0, 0};
    float direction = 90, spread = 360;   // degrees
    Vector2 area = {0, 0};                // particles start at random places in this area
    float gravity = 0, drag = 0;
    Color startColor, endColor = {1, 1, 1, 0};
    Curve sizeOverLife;

    Rect GetLocalBounds() const override;
    void Draw(Batch& batch) override;
    void Describe(Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Particle {
        Vector3 position, velocity;   // in world units, or in the emitter's units if isInLocalSpace is set
        float rotation, spin, size;
        float secondsLeft, lifetime;
        Color color;
    };

    void EmitDue(float seconds);
    float GetUnit() const;   // length of one emitter unit, in the units of Particle::position

    std::vector<Particle> particles;
    bool isPlaying = false;
    float playedFor = 0;     // seconds; negative until `delay` is over
    float dueParticles = 0;  // usually a fraction, which is kept until a whole particle is due
};

// Draws a ribbon behind a moving object. To show a picture on top of the ribbon, add it to a child object.
class Trail : public Graphic {
public:
    SpriteRef sprite;
    float lifetime = 0.3f;
    float startWidth = 0.2f, endWidth = 0;
    Color endColor = {1, 1, 1, 0};
    bool isEmitting = true;

    void Clear();

    Rect GetLocalBounds() const override;
    void Draw(Batch& batch) override;
    void Describe(Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    struct Point {
        Vector3 position;
        float age;
    };
    Vector2 GetSide(std::size_t index) const;

    std::vector<Point> points;
};

}  // namespace Engine
