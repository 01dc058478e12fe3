#include "game/spare/CanvasWidthReverter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CanvasWidthReverter)

void CanvasWidthReverter::Describe(Engine::Fields& fields) { AUTHORED(fields, keepY); }

// On narrow screens, the whole user interface is scaled down. Makes this object wider, so that it loses only little of its width:
// on a screen with 90 % of the usual width, it gets 10 % wider. In addition, all objects of this kind are enlarged by 3 %.
void CanvasWidthReverter::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    constexpr float enlargement = CanvasScalerInitializer::magicHeightFactor;
    const float missingShare = 1 - CanvasScalerInitializer::GetRelativeAspectRatio();
    const float width = (1 + missingShare) * enlargement;
    GetTransform().SetLocalScale({width, keepY ? 1 : enlargement, GetTransform().GetLocalScale().z});
}

}  // namespace Corvex::Zuzivaz
