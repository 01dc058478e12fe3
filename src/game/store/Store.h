#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/config/records/Bundle.h"
#include "game/config/records/UserInterface.h"

namespace Corvex::Purchasable {

class BundlePack;
class ShopItemView;

// The list of what is sold for money, as the configuration has it: packs, and gold in sizes. Lives, the piggy bank, the
// city pass and videos are still to come.
class Store : public Engine::Component {
public:
    void UpdateItems();   // builds the list anew

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    using Entry = UserInterface::ShopPopup::Product;

    void AddPack(const Entry& entry, const Bundle& bundle, const std::string& price);
    void AddGold(const Entry& entry, const Bundle& bundle, const std::string& price);

    void BuyIPAProduct(const std::string& bundleId);
    void HandlePurchaseSuccess(const Bundle& bundle);
    void HandlePurchaseFail(const Bundle* bundle);
    void EndPurchase();   // nobody waits any longer

    Engine::Handle<BundlePack> packTemplate;
    Engine::Handle<ShopItemView> goldTemplate;
    Engine::Handle<Engine::Transform> packs, golds;
    Engine::Handle<Engine::SceneObject> closedSign;   // while the store isn't there
    std::vector<Engine::Handle<Engine::SceneObject>> items;
    std::string awaitedBundle;
};

}  // namespace Corvex::Purchasable
