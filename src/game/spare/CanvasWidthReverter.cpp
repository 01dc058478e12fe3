#include "game/spare/CanvasWidthReverter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CanvasWidthReverter)

void CanvasWidthReverter::Describe(Engine::Fields& fields) { AUTHORED(fields, keepY); }

// On narrow screens, the whole user interface is scaled down. This object then gets wider to make up for that. For example, it gets
// 10 % wider if the screen is 10 % narrower than usual.
void CanvasWidthReverter::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    // On all narrow screens, the object also gets 3 % larger: in width, and without `keepY` in height.
    constexpr float enlargement = CanvasScalerInitializer::magicHeightFactor;
    const float missingShare = 1 - CanvasScalerInitializer::GetRelativeAspectRatio();
    const float width = (1 + missingShare) * enlargement;
    GetTransform().SetLocalScale({width, keepY ? 1 : enlargement, GetTransform().GetLocalScale().z});
}

}  // namespace Corvex::Zuzivaz
