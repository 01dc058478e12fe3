#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// Sparkles that twinkle here and there around a point for as long as it is shown.
class StarBarParticleEffect : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    CommandLibrary::CommandEnumerator Twinkle(int count);
    CommandLibrary::CommandEnumerator ShowSparkle(Engine::Handle<Engine::Graphic> particle);

    float timeTick = 0;   // seconds: the longest delay of a sparkle
    float lifeTime = 0;   // of one
    float radius = 0;
    std::vector<Engine::Handle<Engine::Graphic>> particles;
};

}  // namespace Corvex::Zuzivaz
