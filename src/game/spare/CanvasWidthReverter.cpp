#include "game/spare/CanvasWidthReverter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CanvasWidthReverter)

void CanvasWidthReverter::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, keepY); }

// The game's pages are designed for a certain shape of the screen. On narrower screens, everything on them gets smaller. Enlarges
// this object again, so that it has about its usual width. If the screen is 10 % narrower, the object gets 10 % wider. On all
// narrow screens, the object also gets 3 % wider and higher. With `keepY`, its height doesn't change.
void CanvasWidthReverter::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    const float missingShare = 1 - CanvasScalerInitializer::GetRelativeAspectRatio();   // 0.1 in the example
    constexpr float margin = CanvasScalerInitializer::magicHeightFactor;   // the 3 %
    const float width = (1 + missingShare) * margin;
    const float height = keepY ? 1 : margin;
    GetTransform().SetLocalScale({width, height, GetTransform().GetLocalScale().z});
}

}  // namespace Corvex::Zuzivaz
