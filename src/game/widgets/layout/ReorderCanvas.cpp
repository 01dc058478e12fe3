#include "game/widgets/layout/ReorderCanvas.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ReorderCanvas)

void ReorderCanvas::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, canvases);
}

// Draws some parts of the screen above all others, but still behind an animation, for example while rewards fly to them.
void ReorderCanvas::RaiseUpTo(const Engine::Canvas& animation) {
    for (const auto& canvas : canvases) {
        canvas->overridesSorting = true;
        canvas->sortingLayer = animation.sortingLayer;
        canvas->sortingOrder = animation.sortingOrder - 1;
    }
}

void ReorderCanvas::RecoverCanvas() {
    for (const auto& canvas : canvases) canvas->overridesSorting = false;
}

}  // namespace Corvex::Zuzivaz
