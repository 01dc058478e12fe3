#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/widgets/scroll/ScrollViewDots.h"
#include "game/widgets/scroll/ScrollViewExtended.h"

namespace Corvex::UI {

REGISTER_COMPONENT(ScrollViewDots)
REGISTER_COMPONENT(ScrollViewExtended)

void ScrollViewDots::Describe(Engine::Fields& fields) {
    AUTHORED(fields, image, active, inActive);
}

float ScrollViewExtended::GetFlexibleWidth() const {
    const auto element = GetComponent<Engine::LayoutElement>();
    return element ? element->flexibleSize.x : -1;
}

void ScrollViewExtended::SetFlexibleWidth(float width) {
    const auto existing = GetComponent<Engine::LayoutElement>();
    auto& element = existing ? *existing : GetObject().AddComponent<Engine::LayoutElement>();
    element.flexibleSize.x = width;
    element.OnFieldsChanged();
}

}  // namespace Corvex::UI
