#include "game/widgets/sorting/SortingOrders.h"

#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(SortingOrderUpdater)
REGISTER_COMPONENT(OrderLayerAnimationAccessor)
REGISTER_COMPONENT(CanvasOrderLayerAnimationAccessor)
REGISTER_COMPONENT(DropdownCanvasHelper)

namespace {

int GetOrder(const Engine::Graphic& graphic) { return graphic.GetSortingOrder(); }
int GetOrder(const Engine::Canvas& canvas) { return canvas.sortingOrder; }
void SetOrder(Engine::Graphic& graphic, int order) { graphic.SetSortingOrder(order); }
void SetOrder(Engine::Canvas& canvas, int order) { canvas.sortingOrder = order; }

}  // namespace

void SortingOrderUpdater::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, sortingOrder, layer); }

// Called when a template or an animation has set the fields. An empty `layer` leaves the graphic on its own layer.
void SortingOrderUpdater::OnFieldsChanged() {
    const auto graphic = GetComponent<Engine::Graphic>();
    if (!graphic) return;
    graphic->SetSortingOrder(sortingOrder);
    if (!layer.empty()) graphic->SetSortingLayer(Engine::GetSortingLayer(layer));
}

template <class Target>
void AnimatedOrder<Target>::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, orderLayer); }

// Animations change `orderLayer` to move a sprite or canvas in front of others. The original order is restored afterwards.
template <class Target>
void AnimatedOrder<Target>::OnCreate() {
    target = GetComponent<Target>();
    originalOrder = GetOrder(*target);
    orderLayer = static_cast<float>(originalOrder);
}

template <class Target>
void AnimatedOrder<Target>::OnLateUpdate() {
    SetOrder(*target, baseOrderLayer + static_cast<int>(std::nearbyint(orderLayer)));
}

template <class Target>
void AnimatedOrder<Target>::OnDisable() {
    if (target) SetOrder(*target, baseOrderLayer + originalOrder);
}

void DropdownCanvasHelper::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, sortingOrder); }

// Draws the list of an open dropdown in front of the rest of its page.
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
void OrderLayerOffsetter<Target>::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, referenceCanvas, offset); }

template <class Target>
void OrderLayerOffsetter<Target>::OnLateUpdate() {
    const auto target = GetComponent<Target>();
    if (target && referenceCanvas) target->sortingOrder = referenceCanvas->sortingOrder + offset;
}

void CopySortingLayer::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, canvas, spriteRenderer, sortingGroup); }

// Keeps a sprite and a canvas as far in front as a sorting group: whenever the group's order changes, copies its layer and order.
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
