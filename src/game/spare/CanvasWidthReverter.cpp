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
    constexpr float enlargement = CanvasScalerInitializer::magicHeightFactor;   // by 3 %, on all narrow screens
    const float missingShare = 1 - CanvasScalerInitializer::GetRelativeAspectRatio();
    const float width = (1 + missingShare) * enlargement;
    GetTransform().SetLocalScale({width, keepY ? 1 : enlargement, GetTransform().GetLocalScale().z});
}

}  // namespace Corvex::Zuzivaz
