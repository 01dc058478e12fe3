#pragma once

#include <vector>

#include "engine/animation/Curve.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

struct Span {
    float from = 0, to = 0;   // authored as "1 2" or "1"
};

template <>
struct FieldText<Span> {
    static bool Read(const FieldSource& source, Span& value);
};

// Small pictures that fly out and fade. Lengths are in the emitter's own units: under a canvas those of the canvas.
// Particles stay where they are in the world when the emitter moves.
class ParticleEmitter : public Graphic {
public:
    void Play();
    void Stop();   // those under way live on
    void Clear();
    void Emit(int count);

    Event<int> born, died;   // how many at once

    SpriteRef sprite;
    bool playsOnEnable = false, loops = false, isInLocalSpace = false;
    float delay = 0;      // seconds from Play to the first
    float duration = 1;   // of playing; then it stops or begins again
    float rate = 10;      // a second
    int burst = 0;        // at once when it plays
    int maximum = 200;
    Span lifetime = {1, 1}, speed = {1, 1}, size = {0.2f, 0.2f}, spin = {0, 0}, startRotation = {0, 0};
    float direction = 90, spread = 360;   // degrees
    Vector2 area = {0, 0};                // they begin anywhere within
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
        Vector3 position, velocity;   // in the world, or local as the emitter says; so is the size
        float rotation, spin, size;
        float lifetime, startLifetime;
        Color color;
    };

    void EmitDue(float seconds);
    float GetUnit() const;   // of the emitter, where the particles fly

    std::vector<Particle> particles;
    bool isPlaying = false;
    float playedFor = 0, owed = 0;
};

// A ribbon behind whatever moves. A picture that belongs on top of it is a child of its object.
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
    std::vector<Point> points;
};

}  // namespace Engine
