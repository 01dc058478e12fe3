#include "game/events/offers/BundleGroup.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/store/page/ShopItemView.h"
#include "game/widgets/items/GoodAssets.h"
#include "game/words/GoodKind.h"

namespace Corvex::Offers {

REGISTER_COMPONENT(BundleGroup)
REGISTER_COMPONENT(BundleCustomSkinComposition)

using Engine::SceneObject;

namespace {

// These goods are shown first, in this order. All other power-ups and boosters follow, and then all other goods.
constexpr GoodType firstGoods[] = {GoodType::PowerUpHint, GoodType::PowerUpShuffle, GoodType::PowerUpUndo,    GoodType::PowerUpBomb,
                                   GoodType::PowerUpDart, GoodType::PowerUpTime,    GoodType::BoostHighlight, GoodType::BoostBombs,
                                   GoodType::BoostScore,  GoodType::BoostBunny,     GoodType::BoostStorm};

auto GetSortKey(GoodType type) {
    const GoodKind* kind = GoodKind::Find(type);
    const bool isForLevels = kind && kind->IsForLevels();
    return std::pair(std::ranges::find(firstGoods, type) - std::begin(firstGoods), !isForLevels);
}

std::string GetAmountText(GoodType type, int amount) {
    return GoodAssets::IsDurationItem(type) ? Purchasable::GetAmountString(type, amount) : fmt::to_string(amount);
}

}  // namespace

void BundleGroup::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, itemsAnchor); }

void BundleGroup::SetContent(const Bundle& newBundle, const BundleLayouts& newLayouts, Addressable newSkin) {
    bundle = newBundle;
    layouts = newLayouts;
    skin = std::move(newSkin);
    UpdateProductItems();
}

// Shows a picture and the amount of everything in the bundle. Each layout has places for certain kinds of goods, for example gold
// and a ticket. This function uses the first layout that fits the bundle.
void BundleGroup::UpdateProductItems() {
    if (shownLayout) shownLayout->GetObject().DestroyImmediately();
    generatedBundleItems.clear();
    const auto extras = GetExtraItems();   // not in the bundle, but shown with it, such as the key to the next bundle of an offer
    const auto fitsBundle = [&](const auto& layout) { return layout->IsValid(bundle, static_cast<int>(extras.size())); };
    const auto layoutTemplate = std::ranges::find_if(layouts, fitsBundle);
    if (layoutTemplate == layouts.end()) {
        return Engine::Log::Warning("No layout has room for everything in the bundle '{}'", bundle.id);
    }
    shownLayout = &SceneObject::Instantiate(*layoutTemplate, itemsAnchor.Get());
    AddItems(extras);
    shownLayout->Arrange();
}

// Adds a picture with an amount for everything in the bundle, and for the `extras` that are shown with it.
void BundleGroup::AddItems(const std::vector<ExtraGood>& extras) {
    const GenericBundleLayout& layout = *shownLayout;
    if (const int gold = bundle.GetGold(); gold > 0) {
        AddItem(layout.GetGoldItem(), layout.GetGoldArea(), GoodAssets::GetGoldIcon(gold), fmt::to_string(gold));
    }
    for (const GoodType type : ListGoods()) {
        if (type == GoodType::Gold) continue;
        AddItem(layout.GetGoodItem(), layout.GetGoodsArea(), GoodAssets::GetIcon(type), GetAmountText(type, bundle[type]));
    }
    for (const auto& [icon, text] : extras) AddItem(layout.GetGoodItem(), layout.GetGoodsArea(), icon, text);
    const bool hasGateTicket = bundle.grantGateCollectables;   // gives players all souvenirs that they need for the next gate
    if (hasGateTicket) {
        AddItem(layout.GetTicketItem(), layout.GetTicketArea(), GoodAssets::GetIcon(GiftBox::GetGateTicketIcon()), "x1");
    }
}

// Returns the goods in the order in which they are shown.
std::vector<GoodType> BundleGroup::ListGoods() const {
    std::vector<GoodType> list;
    for (const auto& [type, amount] : bundle.goods) {
        if (amount > 0) list.push_back(type);
    }
    std::ranges::stable_sort(list, {}, GetSortKey);
    return list;
}

// Shows one of the bundle's goods, with a picture and an amount. If the offer has its own skin, the item uses its pictures.
void BundleGroup::AddItem(const Engine::Handle<GenericBundleItem>& itemTemplate, Engine::Transform& area,
                          const Engine::SpriteRef& icon, const std::string& amountText) {
    GenericBundleItem& item = SceneObject::Instantiate(itemTemplate, &area);
    item.UpdateItem(icon, amountText, skin);
    generatedBundleItems.emplace_back(&item);
}

void BundleCustomSkinComposition::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, group, layouts); }

const BundleLayouts& BundleCustomSkinComposition::GetLayouts() const {
    if (!layouts.empty()) return layouts;
    return Engine::Templates::Get("BundleCustomSkinComposition").GetComponent<BundleCustomSkinComposition>()->layouts;
}

BundleGroup& BundleCustomSkinComposition::Show(const Bundle& bundle, Engine::Transform& anchor) const {
    BundleGroup& view = SceneObject::Instantiate(group, &anchor);
    view.SetContent(bundle, GetLayouts(), /*newSkin=*/nullptr);
    return view;
}

}  // namespace Corvex::Offers
