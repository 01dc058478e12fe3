#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/widgets/scroll/ScrollViewDots.h"
#include "game/widgets/scroll/ScrollViewExtended.h"

namespace Corvex::UI {

REGISTER_COMPONENT(ScrollViewDots)
REGISTER_COMPONENT(ScrollViewExtended)

void ScrollViewDots::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, image, active, inActive);
}

float ScrollViewExtended::GetFlexibleWidth() const {
    const auto element = GetComponent<Engine::LayoutElement>();
    return element ? element->flexibleSize.x : -1;
}

// Sets how much of the spare width the view takes in a layout.
void ScrollViewExtended::SetFlexibleWidth(float width) {
    auto element = GetComponent<Engine::LayoutElement>();
    if (!element) element = GetObject().AddComponent<Engine::LayoutElement>();
    element->flexibleSize.x = width;
    element->OnFieldsChanged();   // updates the layout
}

}  // namespace Corvex::UI
