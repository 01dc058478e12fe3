#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// The life that a lost level costs. If it costs none, since lives were unlimited when it began, the heart says so.
class LostHeart : public Engine::Component {
public:
    bool costsLife = true;   // said before it is shown

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::SceneObject> unlimited;   // in place of all others below this one
    SoundEffectType sound = SoundEffectType::HeartReducing;
};

}  // namespace Corvex::Zuzivaz
