#include "game/popups/framework/CloudAnimationEventListener.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(CloudAnimationEventListener)

void CloudAnimationEventListener::Init(Action onIn, Action onOut) {
    inEvent = std::move(onIn);
    outEvent = std::move(onOut);
}

void CloudAnimationEventListener::Describe(Engine::Fields& fields) {
    fields.AddMethod("OnCloudsMovedIn", &CloudAnimationEventListener::OnCloudsMovedIn);
    fields.AddMethod("OnCloudsMovedOut", &CloudAnimationEventListener::OnCloudsMovedOut);
}

}  // namespace Corvex
