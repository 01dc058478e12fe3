#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// Shows that a lost level costs a life. If lives were unlimited when the level started, shows an unlimited heart instead.
class LostHeart : public Engine::Component {
public:
    bool costsLife = true;   // set this before the object becomes active

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::SceneObject> unlimited;   // shown instead of all other child objects if no life is lost
    SoundEffectType sound = SoundEffectType::HeartReducing;
};

}  // namespace Corvex::Zuzivaz
