#pragma once

#include "engine/graphics/Particles.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// A glowing dot with a trail of particles. It flies to a target, bursts there, and is destroyed.
class TrailDotBehaviour : public Engine::Component {
public:
    // If `obstacle` is set, the dot flies around that object.
    CommandLibrary::CommandEnumerator FlyToTarget(Engine::Vector3 target, Engine::Handle<Engine::Transform> obstacle = {});

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct Path {   // a Bezier curve
        Engine::Vector3 firstControl, secondControl, end;
    };
    Path FindPath(Engine::Vector3 target, const Engine::Handle<Engine::Transform>& obstacle) const;
    static Path FindPathAround(Engine::Vector3 obstacle, Engine::Vector3 start, Engine::Vector3 end);
    static void LeaveBehind(Engine::ParticleEmitter& particles, double seconds);

    Engine::Handle<Engine::ParticleEmitter> trailParticles, hitParticles;
    Engine::Handle<Engine::SpriteRenderer> dotRenderer, glowRenderer;
};

}  // namespace Corvex
