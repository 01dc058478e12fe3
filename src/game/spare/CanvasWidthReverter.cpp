#include "game/spare/CanvasWidthReverter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CanvasWidthReverter)

void CanvasWidthReverter::Describe(Engine::Fields& fields) { AUTHORED(fields, keepY); }

// On screens that are narrower than the reference screen, the whole user interface is scaled down. Makes this object wider by what
// is missing, so that it keeps its width, and another 3 % larger.
void CanvasWidthReverter::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    constexpr float enlargement = CanvasScalerInitializer::magicHeightFactor;
    const float missingShare = 1 - CanvasScalerInitializer::GetRelativeAspectRatio();
    const float width = (1 + missingShare) * enlargement;
    GetTransform().SetLocalScale({width, keepY ? 1 : enlargement, GetTransform().GetLocalScale().z});
}

}  // namespace Corvex::Zuzivaz
