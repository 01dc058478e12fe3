#include "game/widgets/effects/ShopEffects.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(ShopHeartBeat)
REGISTER_COMPONENT(ShopRay)

void ShopHeartBeat::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, beatScaleUpDuration, beatScale, beatScaleDownDuration, beatPause, beatPauseLong);
}

// Checks the durations from the template.
void ShopHeartBeat::OnCreate() {
    Assert::IsTrue(beatScaleUpDuration > 0, "beatScaleUpDuration > 0f");
    Assert::IsTrue(beatScaleDownDuration > 0, "beatScaleDownDuration > 0f");
    Assert::IsTrue(beatPause > 0, "beatPause > 0f");
    Assert::IsTrue(beatPauseLong > 0, "beatPauseLong > 0f");
}

// Scales the object like a beating heart: two beats, then a longer pause.
void ShopHeartBeat::OnEnable() {
    GetTransform().SetLocalScale({1, 1, 1});
    const auto beat = [this] {
        return Commands::Sequence(Commands::ScaleTo(*this, beatScale, beatScaleUpDuration, Ease::OutSin()),
                                  Commands::ScaleTo(*this, 1, beatScaleDownDuration, Ease::InSin()));
    };
    Commands::RunOn(Commands::RepeatForever(Commands::WaitForSeconds(beatPauseLong), beat(),
                                            Commands::WaitForSeconds(beatPause), beat()),
                    *this);
}

namespace {

constexpr float lengthChange = 0.1f;     // rays grow and shrink by this share of their length
constexpr float averageDuration = 1;     // in seconds
constexpr float durationChange = 0.1f;   // each ray is up to this share faster or slower, so that they don't move in step

}  // namespace

void ShopRay::OnCreate() {
    startScale = endScale = GetTransform().GetLocalScale();
    startScale.y *= 1 - lengthChange;
    endScale.y *= 1 + lengthChange;
}

// Lets a ray of light grow and shrink.
void ShopRay::OnEnable() {
    GetTransform().SetLocalScale({1, 1, 1});   // begins in the middle between startScale and endScale
    const float duration = averageDuration * Engine::Random::Range(1 - durationChange, 1 + durationChange);
    Commands::RunOn(Commands::RepeatForever(Commands::ScaleTo(*this, endScale, duration, Ease::InOutSin()),
                                            Commands::ScaleTo(*this, startScale, duration, Ease::InOutSin())),
                    *this);
}

}  // namespace Corvex
