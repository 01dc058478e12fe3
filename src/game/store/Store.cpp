#include "game/store/Store.h"

#include <algorithm>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/IAPHandler.h"
#include "game/store/ShopItemView.h"

namespace Corvex::Purchasable {

using Engine::SceneObject;
using Engine::Sprite;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(Store)

namespace {

constexpr const char* packPictures[] = {"shop/pack_net", "shop/pack_trunk", "shop/pack_boat"};
constexpr int goldPiles = 6;

// A blank between the sign and the number, as the game writes all prices.
std::string GetUserLocalizedPriceString(const ProductMetadata& metadata) {
    const std::string& text = metadata.localizedPriceString;
    return text.size() > 1 && text[0] == '$' && text[1] != ' ' ? "$ " + text.substr(1) : text;
}

}  // namespace

void Store::Describe(Engine::Fields& fields) {
    AUTHORED(fields, packTemplate, goldTemplate, packs, golds, closedSign);
}

void Store::OnStart() {
    const auto handler = DataFramework::Get<IAPHandler>();
    handler->initialized.Add(this, &Store::UpdateItems);
    handler->purchaseSucceeded.Add(this, &Store::HandlePurchaseSuccess);
    handler->purchaseFailed.Add(this, &Store::HandlePurchaseFail);
    handler->purchaseUnanswered.Add(this, &Store::EndPurchase);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &Store::UpdateItems);
    UpdateItems();
}

void Store::OnDestroy() {
    if (const auto handler = DataFramework::Find<IAPHandler>()) {
        handler->initialized.Remove(this, &Store::UpdateItems);
        handler->purchaseSucceeded.Remove(this, &Store::HandlePurchaseSuccess);
        handler->purchaseFailed.Remove(this, &Store::HandlePurchaseFail);
        handler->purchaseUnanswered.Remove(this, &Store::EndPurchase);
    }
    if (const auto loader = DataFramework::Find<GameConfigLoader>()) {
        loader->serverConfigurationsLoaded.Remove(this, &Store::UpdateItems);
    }
}

void Store::UpdateItems() {
    for (const auto& item : std::exchange(items, {})) {
        if (item) item->Destroy();
    }
    const auto handler = DataFramework::Get<IAPHandler>();
    auto entries = DataFramework::Get<GameConfigBehaviour>()->GetUI().shopPopup.GetProducts();
    std::ranges::stable_sort(entries, {}, [](const Entry* entry) { return std::pair(entry->groupId, entry->orderId); });
    for (const Entry* entry : entries) {
        const auto bundle = entry->GetBundle();
        const auto metadata = bundle ? handler->GetProductMeta(bundle->productId) : std::nullopt;
        if (!metadata) continue;   // what the store doesn't know isn't for sale
        const std::string price = GetUserLocalizedPriceString(*metadata);
        if (entry->productType == UserInterface::ProductType::Bundle) AddPack(*entry, *bundle, price);
        if (entry->productType == UserInterface::ProductType::Gold) AddGold(*entry, *bundle, price);
    }
    closedSign->SetActive(items.empty());
}

void Store::AddPack(const Entry& entry, const Bundle& bundle, const std::string& price) {
    BundlePack& pack = SceneObject::Instantiate(packTemplate, packs.Get());
    const auto translate = [](const std::string& key) { return key.empty() ? key : Translate(key); };
    const int picture = std::clamp<int>(entry.iconIndex, 0, std::ssize(packPictures) - 1);
    pack.SetView(Sprite::Find(packPictures[picture]), GetAmountString(GoodType::Gold, bundle[GoodType::Gold]), price);
    pack.SetContent(bundle, translate(entry.bundleTitleLocTag), translate(entry.badgeLocTag));
    pack.InjectAction([this, id = bundle.id] { BuyIPAProduct(id); });
    pack.GetObject().SetActive(true);
    items.push_back(pack.GetObject());
}

void Store::AddGold(const Entry& entry, const Bundle& bundle, const std::string& price) {
    ShopItemView& item = SceneObject::Instantiate(goldTemplate, golds.Get());
    const int pile = std::clamp(entry.iconIndex + 1, 1, goldPiles);
    item.SetView(Sprite::Find(fmt::format("goods/gold_pile_{}", pile)),
                 GetAmountString(GoodType::Gold, bundle[GoodType::Gold]), price);
    item.InjectAction([this, id = bundle.id] { BuyIPAProduct(id); });
    item.GetObject().SetActive(true);
    items.push_back(item.GetObject());
}

void Store::BuyIPAProduct(const std::string& bundleId) {
    if (!awaitedBundle.empty()) return;
    if (!Engine::Platform::IsNetworkReachable()) {
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::internetIsUnreachable);
        return;
    }
    awaitedBundle = bundleId;
    PopupManager::GetInstance().SetShowSpinner(true);
    DataFramework::Get<IAPHandler>()->BuyProductID(bundleId);
}

void Store::EndPurchase() {
    if (std::exchange(awaitedBundle, {}).empty()) return;
    PopupManager::GetInstance().SetShowSpinner(false);
}

void Store::HandlePurchaseSuccess(const Bundle& bundle) {
    if (bundle.id != awaitedBundle) return;   // bought elsewhere, or another day
    EndPurchase();
    DataFramework::Get<UserDataBehaviour>()->SyncWithServer();
    UpdateItems();
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = bundle, .giftType = GiftType::IAP};
    PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffect>(OpenFlags::KeepLevelUI | OpenFlags::HideSpinner, data);
}

void Store::HandlePurchaseFail(const Bundle* bundle) {
    if (awaitedBundle.empty() || (bundle && bundle->id != awaitedBundle)) return;
    EndPurchase();
    Zuzivaz::MessageData data;
    data.uniqueHeader = Translate("pu_saleResult_FailHeader");
    data.uniqueMessage = Translate("pu_saleResult_Fail");
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupMessage>(OpenFlags::KeepLevelUI | OpenFlags::HideSpinner, data);
}

}  // namespace Corvex::Purchasable
