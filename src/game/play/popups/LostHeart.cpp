#include "game/play/popups/LostHeart.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LostHeart)

void LostHeart::Describe(Engine::Fields& fields) { AUTHORED(fields, unlimited); }

void LostHeart::OnEnable() {
    const bool isUnlimited = GetPlayer().GetConsumables().GetUnlimitedHeartsActive();
    for (const auto& child : GetObject().GetChildren()) child->SetActive((child.get() == unlimited.Get()) == isUnlimited);
}

}  // namespace Corvex::Zuzivaz
