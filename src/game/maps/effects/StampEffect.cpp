#include "game/maps/effects/StampEffect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/world/CitySignScaling.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(StampEffect)

namespace {

constexpr Engine::Vector3 outOfView = {0, 1300, 0};
constexpr int maxFrames = 240;

}  // namespace

void StampEffect::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, effect);
}

void StampEffect::UpdatePopup(const PopupData& newData) {
    data = Expect<StampEffectData>(newData);
    if (!data || !data->signTemplate) throw std::invalid_argument("StampEffect: its data has no sign");
}

void StampEffect::OnEnable() {
    sign = Engine::SceneObject::Instantiate(data->signTemplate, effect.Get());
    sign->Init(data->signTemplate->GetId(), data->signTemplate->GetIndex());
    if (const auto scaling = sign->GetComponent<CitySignScaling>()) scaling->SetEnabled(false);
    sign->GetTransform().SetLocalPosition({0, 0, 0});
    sign->GetTransform().SetLocalScale(Engine::Vector3(1));
    sign->GetObject().SetActive(true);
    sign->SetActiveAnimationMode(data->landmarkIndex);
    effect->SetLocalPosition(outOfView);
    Commands::RunOn(Present(), *this);
}

CommandEnumerator StampEffect::Present() {
    co_yield Commands::WaitForSeconds(0.2);
    co_yield Commands::MoveTo(effect, {0, 0, 0}, 0.6, Ease::OutBack(0.3), true);
    co_yield Commands::WaitForSeconds(0.25);
    co_yield Commands::WaitForCall([this](Commands::Done done) { sign->StampAnimation(done, data->landmarkIndex); }, maxFrames);
    co_yield Commands::WaitForSeconds(0.7);
    co_yield Commands::MoveTo(effect, outOfView, 0.4, Ease::InBack(0.2), true);
    ClosePU();
}

void StampEffect::OnDisable() {
    if (sign) sign->GetObject().Destroy();
    sign = nullptr;
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
