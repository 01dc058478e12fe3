#include "game/widgets/sorting/CanvasOrderLayerAnimationAccessor.h"

#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(CanvasOrderLayerAnimationAccessor)

void CanvasOrderLayerAnimationAccessor::Describe(Engine::Fields& fields) { AUTHORED(fields, orderLayer); }

void CanvasOrderLayerAnimationAccessor::OnCreate() {
    canvas = GetComponent<Engine::Canvas>();
    oldOrder = canvas->sortingOrder;
    orderLayer = static_cast<float>(oldOrder);
}

void CanvasOrderLayerAnimationAccessor::OnLateUpdate() {
    canvas->sortingOrder = baseOrderLayer + static_cast<int>(std::nearbyint(orderLayer));
}

void CanvasOrderLayerAnimationAccessor::OnDisable() {
    if (canvas) canvas->sortingOrder = baseOrderLayer + oldOrder;
}

}  // namespace Corvex
