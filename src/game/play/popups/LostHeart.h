#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// The life that a lost level costs. While lives are unlimited it costs none, and the heart says so.
class LostHeart : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::SceneObject> unlimited;   // in place of all others below this one
    SoundEffectType sound = SoundEffectType::HeartReducing;
};

}  // namespace Corvex::Zuzivaz
