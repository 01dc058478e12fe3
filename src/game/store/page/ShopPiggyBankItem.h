#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Purchasable {

// Fills the shop item for the piggy bank with its price, and with the gold that is in it.
class ShopPiggyBankItem : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void Refresh();
};

}  // namespace Corvex::Purchasable
