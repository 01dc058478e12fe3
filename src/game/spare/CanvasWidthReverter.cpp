#include "game/spare/CanvasWidthReverter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CanvasWidthReverter)

void CanvasWidthReverter::Describe(Engine::Fields& fields) { AUTHORED(fields, keepY); }

// Makes the object wider on screens that are narrower than the reference screen, so that it keeps its size there.
void CanvasWidthReverter::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    constexpr float factor = CanvasScalerInitializer::magicHeightFactor;   // also makes the object 3 % larger
    // The scale factor is a bit less than 1 here. For such an x, 2 - x is about 1 / x.
    const float width = (2 - CanvasScalerInitializer::GetScaleFactor()) * factor;
    GetTransform().SetLocalScale({width, keepY ? 1 : factor, GetTransform().GetLocalScale().z});
}

}  // namespace Corvex::Zuzivaz
