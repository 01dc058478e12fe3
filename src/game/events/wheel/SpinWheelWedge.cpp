#include "game/events/wheel/SpinWheelWedge.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex {

REGISTER_COMPONENT(SpinWheelWedgeBG)

namespace {

constexpr float NormalRewardHighlightAlpha = 0.8f;

}  // namespace

void SpinWheelWedgeBG::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, background, shade, highlight, rays, particles, animator, reward, multiplier);
}

void SpinWheelWedgeBG::OnCreate() {
    ASSERT_PRESENT(background, shade, highlight, rays, particles, animator);
}

// Shows the first good of the prize, or the factor of an inner wheel, which multiplies the prize of the outer wheel.
void SpinWheelWedgeBG::ShowPrize(const std::optional<Bundle>& bundle, std::optional<float> factor) {
    const bool hasGood = !factor && bundle && !bundle->goods.empty();
    multiplier->GetObject().SetActive(factor.has_value());
    reward->GetObject().SetActive(hasGood);
    if (factor) multiplier->SetAmount(*factor);
    if (!hasGood) return;
    const auto& [type, amount] = *bundle->goods.begin();
    reward->CreateReward(type, amount, {.showGlow = true, .shadowColor = "#ffffffff"});
}

void SpinWheelWedgeBG::UpdateAmount(const Bundle& bundle) {
    if (const auto shown = bundle.goods.find(reward->GetGoodType()); shown != bundle.goods.end()) {
        reward->UpdateAmount(shown->second, {}, GoodAssets::IsDurationItem(shown->first));
    }
}

void SpinWheelWedgeBG::SetWidth(float width) {
    for (Engine::Transform* part : {&background->GetTransform(), &highlight->GetTransform()}) part->SetLocalScale({width, 1, 1});
}

// Creates a bright copy of this wedge, above a shade that darkens the other wedges. The jackpot also gets rays and particles.
SpinWheelWedgeBG& SpinWheelWedgeBG::ShowHighlight(bool isJackpot) {
    Engine::SceneObject& object = Engine::SceneObject::Instantiate(GetObject(), GetTransform().GetParent());
    SpinWheelWedgeBG& copy = *object.GetComponent<SpinWheelWedgeBG>();
    copy.highlight->alpha = isJackpot ? 1 : NormalRewardHighlightAlpha;
    copy.highlight->GetObject().SetActive(true);
    copy.shade->SetActive(true);
    copy.rays->SetActive(isJackpot);
    copy.particles->SetActive(isJackpot);
    copy.animator->Play("Highlight");
    return copy;
}

}  // namespace Corvex
