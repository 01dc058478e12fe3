#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// Sparkles that appear at random positions around the object while it is active.
class StarBarParticleEffect : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    CommandLibrary::CommandEnumerator Twinkle(int count);
    CommandLibrary::CommandEnumerator ShowSparkle(Engine::Handle<Engine::Graphic> particle);

    float maxDelay = 0, sparkleDuration = 0;   // in seconds
    float radius = 0;
    std::vector<Engine::Handle<Engine::Graphic>> particles;
};

}  // namespace Corvex::Zuzivaz
