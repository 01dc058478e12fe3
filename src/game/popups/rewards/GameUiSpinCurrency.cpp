#include "game/popups/rewards/GameUiSpinCurrency.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(GameUiSpinCurrency)

void GameUiSpinCurrency::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, containerGo, amountText);
}

void GameUiSpinCurrency::OnCreate() {
    ASSERT_PRESENT(containerGo, amountText);
}

}  // namespace Corvex
