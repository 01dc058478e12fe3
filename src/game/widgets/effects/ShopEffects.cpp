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
    AUTHORED(fields, beatScaleUpDuration, beatScale, beatScaleDownDuration, beatPause, beatPauseLong);
}

void ShopHeartBeat::OnCreate() {
    Assert::IsTrue(beatScaleUpDuration > 0, "beatScaleUpDuration > 0f");
    Assert::IsTrue(beatScaleDownDuration > 0, "beatScaleDownDuration > 0f");
    Assert::IsTrue(beatPause > 0, "beatPause > 0f");
    Assert::IsTrue(beatPauseLong > 0, "beatPauseLong > 0f");
}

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

constexpr float scaleChange = 0.1f;
constexpr float scaleDuration = 1;

}  // namespace

void ShopRay::OnCreate() {
    startScale = endScale = GetTransform().GetLocalScale();
    startScale.y *= 1 - scaleChange;
    endScale.y *= 1 + scaleChange;
}

void ShopRay::OnEnable() {
    GetTransform().SetLocalScale({1, 1, 1});
    const float duration = scaleDuration * Engine::Random::Range(1 - scaleChange, 1 + scaleChange);
    Commands::RunOn(Commands::RepeatForever(Commands::ScaleTo(*this, endScale, duration, Ease::InOutSin()),
                                            Commands::ScaleTo(*this, startScale, duration, Ease::InOutSin())),
                    *this);
}

}  // namespace Corvex
