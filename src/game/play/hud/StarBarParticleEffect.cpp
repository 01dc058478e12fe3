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

// Templates have other names for some fields: those in quotes.
void StarBarParticleEffect::Describe(Engine::Fields& fields) {
    fields("timeTick", maxDelay);
    fields("lifeTime", sparkleDuration);
    LIST_FIELDS(fields, radius, particles);
}

// Reports mistakes in the template. The messages contain the names that the fields have there: "timeTick" and "lifeTime".
void StarBarParticleEffect::OnCreate() {
    const auto check = [this](float seconds, const char* message) {
        if (seconds <= 0) Logger::Log(Logger::LogCode::DurationZeroOrLessError, message, GetObject().GetPath());
    };
    check(maxDelay, "timeTick <= 0");
    check(sparkleDuration, "lifeTime <= 0");
}

// Called when the score bar shows its sparkles. Lets some of them twinkle until they are hidden again. How many is different each
// time.
void StarBarParticleEffect::OnEnable() {
    for (const auto& particle : particles) {   // all of them are invisible at first
        particle->GetTransform().SetLocalScale({0, 0, 0});
        particle->SetAlpha(0);
    }
    const bool isTemplateValid = !particles.empty() && maxDelay > 0 && sparkleDuration > 0;
    if (!isTemplateValid) return;
    const int particleCount = static_cast<int>(particles.size());
    const int count = Random::Range(1, particleCount);   // at least 1, and always less than `particleCount` if there are several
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

// Lets a sparkle light up at a random position in a circle, and fade out again. Several sparkles begin together, so each one waits
// for a random time first.
CommandEnumerator StarBarParticleEffect::ShowSparkle(Engine::Handle<Engine::Graphic> particle) {
    const float minDelay = std::min(0.01f, maxDelay);   // WaitForSeconds() doesn't accept 0
    co_yield Commands::WaitForSeconds(Random::Range(minDelay, maxDelay));

    const float angle = Random::Range(0.0f, 2 * std::numbers::pi_v<float>);
    const float distance = radius * std::sqrt(Random::Value());   // without the square root, most sparkles would be near the middle
    constexpr float depth = 1;   // has no visible effect, because the sparkles are flat
    particle->GetTransform().SetLocalPosition({distance * std::cos(angle), distance * std::sin(angle), depth});

    const double halfDuration = sparkleDuration / 2;
    const auto glowTo = [&](float size, const auto& ease) {
        return Commands::Parallel(Commands::ScaleTo(particle, size, halfDuration, ease),
                                  Commands::AlphaTo(particle, size, halfDuration, ease));
    };
    co_yield glowTo(1, Ease::InSin());
    co_yield glowTo(0, Ease::OutSin());
}

}  // namespace Corvex::Zuzivaz
