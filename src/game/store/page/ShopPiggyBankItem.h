#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Purchasable {

// Shows on its card what the piggy bank costs, and what is in it by now.
class ShopPiggyBankItem : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void Refresh();
};

}  // namespace Corvex::Purchasable
