#include "game/widgets/layout/ReorderCanvas.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ReorderCanvas)

void ReorderCanvas::Describe(Engine::Fields& fields) {
    AUTHORED(fields, canvases);
    fields.Method("PutCanvasOnTop", &ReorderCanvas::PutCanvasOnTop);
    fields.Method("RecoverCanvas", &ReorderCanvas::RecoverCanvas);
}

void ReorderCanvas::PutCanvasOnTop() {
    for (auto& canvas : canvases) {
        canvas->overridesSorting = true;
        canvas->sortingLayer = Engine::GetSortingLayer("Top");
    }
}

void ReorderCanvas::RecoverCanvas() {
    for (auto& canvas : canvases) canvas->overridesSorting = false;
}

}  // namespace Corvex::Zuzivaz
