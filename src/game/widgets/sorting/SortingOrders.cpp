#include "game/widgets/sorting/SortingOrders.h"

#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(SortingOrderUpdater)
REGISTER_COMPONENT(OrderLayerAnimationAccessor)
REGISTER_COMPONENT(DropdownCanvasHelper)

void SortingOrderUpdater::Describe(Engine::Fields& fields) { AUTHORED(fields, sortingOrder, layer); }

void SortingOrderUpdater::OnFieldsChanged() {
    const auto graphic = GetComponent<Engine::Graphic>();
    if (!graphic) return;
    graphic->SetSortingOrder(sortingOrder);
    if (!layer.empty()) graphic->SetSortingLayer(Engine::GetSortingLayer(layer));
}

void OrderLayerAnimationAccessor::Describe(Engine::Fields& fields) { AUTHORED(fields, orderLayer); }

void OrderLayerAnimationAccessor::OnCreate() {
    spriteRenderer = GetComponent<Engine::SpriteRenderer>();
    oldOrder = spriteRenderer->GetSortingOrder();
    orderLayer = static_cast<float>(oldOrder);
}

void OrderLayerAnimationAccessor::OnLateUpdate() { spriteRenderer->SetSortingOrder(static_cast<int>(std::nearbyint(orderLayer))); }

void OrderLayerAnimationAccessor::OnDisable() {
    if (spriteRenderer) spriteRenderer->SetSortingOrder(oldOrder);
}

void DropdownCanvasHelper::Describe(Engine::Fields& fields) { AUTHORED(fields, sortingOrder); }

void DropdownCanvasHelper::OnEnable() {
    const auto canvas = GetComponent<Engine::Canvas>();
    if (!canvas) return;
    canvas->overridesSorting = true;
    canvas->sortingOrder = sortingOrder;
}

namespace Zuzivaz {

REGISTER_COMPONENT(CanvasOrderLayerOffsetter)
REGISTER_COMPONENT(SortingGroupOrderLayerOffsetter)
REGISTER_COMPONENT(CopySortingLayer)

template <class Target>
void OrderLayerOffsetter<Target>::Describe(Engine::Fields& fields) { AUTHORED(fields, referenceCanvas, offset); }

template <class Target>
void OrderLayerOffsetter<Target>::OnLateUpdate() {
    const auto target = GetComponent<Target>();
    if (target && referenceCanvas) target->sortingOrder = referenceCanvas->sortingOrder + offset;
}

void CopySortingLayer::Describe(Engine::Fields& fields) { AUTHORED(fields, canvas, spriteRenderer, sortingGroup); }

void CopySortingLayer::OnLateUpdate() {
    if (!sortingGroup) return;
    const int order = sortingGroup->sortingOrder;
    if (spriteRenderer && spriteRenderer->GetSortingOrder() != order) {
        spriteRenderer->SetSortingLayer(sortingGroup->sortingLayer);
        spriteRenderer->SetSortingOrder(order);
    }
    if (canvas && canvas->sortingOrder != order) {
        canvas->sortingLayer = sortingGroup->sortingLayer;
        canvas->sortingOrder = order;
    }
}

}  // namespace Zuzivaz
}  // namespace Corvex
