#include "game/play/hud/StarBarParticleEffect.h"

#include <cmath>
#include <numbers>

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Random;

REGISTER_COMPONENT(StarBarParticleEffect)

// Lists the fields that are set in XML files. Those in AUTHORED() have the same name there. The others have the name in quotes.
void StarBarParticleEffect::Describe(Engine::Fields& fields) {
    fields("timeTick", maxDelay);
    fields("lifeTime", sparkleDuration);
    AUTHORED(fields, radius, particles);
}

// Reports mistakes in the template. The messages contain the names that the fields have there: "timeTick" and "lifeTime".
void StarBarParticleEffect::OnCreate() {
    const auto check = [this](float seconds, const char* message) {
        if (seconds <= 0) Logger::Log(Logger::LogCode::DurationZeroOrLessError, message, GetObject().GetPath());
    };
    check(maxDelay, "timeTick <= 0");
    check(sparkleDuration, "lifeTime <= 0");
}

// Lets some of the particles sparkle until the object is deactivated. How many is different each time, but never all of them,
// unless there is only one.
void StarBarParticleEffect::OnEnable() {
    for (const auto& particle : particles) {
        particle->GetTransform().SetLocalScale({0, 0, 0});
        particle->SetAlpha(0);
    }
    if (particles.empty() || maxDelay <= 0 || sparkleDuration <= 0) return;
    const int count = Random::Range(1, static_cast<int>(particles.size()));   // below the second number, but 1 for Range(1, 1)
    Commands::RunOn(Twinkle(count), *this);
}

// Lets sparkles appear together, again and again. Between two rounds, there is a pause as long as the longest possible round.
CommandEnumerator StarBarParticleEffect::Twinkle(int count) {
    while (true) {
        CommandList sparkles;
        for (int i = 0; i < count; ++i) sparkles.push_back(ShowSparkle(particles[i]));
        co_yield Commands::Parallel(std::move(sparkles));
        co_yield Commands::WaitForSeconds(maxDelay + sparkleDuration);
    }
}

// Lets a sparkle light up and fade out again, at a random position and after a random delay.
CommandEnumerator StarBarParticleEffect::ShowSparkle(Engine::Handle<Engine::Graphic> particle) {
    co_yield Commands::WaitForSeconds(Random::Range(std::min(0.01f, maxDelay), maxDelay));

    const float angle = Random::Range(0.0f, 2 * std::numbers::pi_v<float>);
    const float distance = radius * std::sqrt(Random::Value());   // evenly distributed over the circle
    constexpr float depth = 1;   // has no visible effect, because the sparkles are flat
    particle->GetTransform().SetLocalPosition({distance * std::cos(angle), distance * std::sin(angle), depth});
    const auto glowTo = [&](float end, const auto& ease) {
        return Commands::Parallel(Commands::ScaleTo(particle, end, sparkleDuration / 2, ease),
                                  Commands::AlphaTo(particle, end, sparkleDuration / 2, ease));
    };
    co_yield glowTo(1, Ease::InSin());
    co_yield glowTo(0, Ease::OutSin());
}

}  // namespace Corvex::Zuzivaz
