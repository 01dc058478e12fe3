#include "game/maps/effects/StampEffect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/world/CitySignScaling.h"
#include "game/popups/framework/PopupFastForward.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(StampEffect)

namespace {

constexpr Engine::Vector3 outOfView = {0, 1300, 0};
constexpr int timeoutFrames = 240;   // for the sign's animation

}  // namespace

void StampEffect::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, effect);
}

void StampEffect::UpdatePopup(const PopupData& newData) {
    data = Expect<StampEffectData>(newData);
    if (!data || !data->signTemplate) throw std::invalid_argument("StampEffect: its data has no sign");
}

// This popup shows how a city's sign gets a stamp for a new landmark. Creates a copy of the sign on the world map for that, which
// doesn't have the stamp yet.
void StampEffect::OnEnable() {
    signCopy = Engine::SceneObject::Instantiate(data->signTemplate, effect.Get());
    signCopy->Init(data->signTemplate->GetId(), data->signTemplate->GetPlace());
    // On the world map, signs are smaller towards the top of the screen. This copy comes from there, but keeps its size.
    if (const auto scaling = signCopy->GetComponent<CitySignScaling>()) scaling->SetEnabled(false);
    signCopy->GetTransform().SetLocalPosition({0, 0, 0});
    signCopy->GetTransform().SetLocalScale(Engine::Vector3(1));
    signCopy->GetObject().SetActive(true);
    signCopy->PrepareForNewStamp(data->landmarkIndex);   // hides the landmark's stamp until StampAnimation()
    effect->SetLocalPosition(outOfView);                 // Present() moves the sign into view
    Commands::RunOn(Present(), *this);
}

// Shows how the city's sign gets its new stamp, and then closes this popup.
CommandEnumerator StampEffect::Present() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);   // taps speed up the animation
    co_yield Commands::WaitForSeconds(0.2);
    co_yield Commands::MoveTo(effect, {0, 0, 0}, 0.6, Ease::OutBack(0.3), /*isLocalSpace=*/true);
    co_yield Commands::WaitForSeconds(0.25);
    // The sign calls done() at the end of its animation. If it never does, the popup closes after the timeout.
    const auto stamp = [this](Commands::Done done) { signCopy->StampAnimation(done, data->landmarkIndex); };
    co_yield Commands::WaitForCall(stamp, timeoutFrames);
    co_yield Commands::WaitForSeconds(0.7);
    co_yield Commands::MoveTo(effect, outOfView, 0.4, Ease::InBack(0.2), /*isLocalSpace=*/true);
    ClosePopup();
}

// This popup shows how a city's sign gets a stamp for a new landmark. It uses a copy of the sign on the world map.
void StampEffect::OnDisable() {
    if (signCopy) signCopy->GetObject().Destroy();
    signCopy = nullptr;   // Destroy() only takes effect at the end of the frame
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
