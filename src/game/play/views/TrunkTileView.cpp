#include "game/play/views/TrunkTileView.h"

#include <span>

#include "engine/scene/ComponentTypes.h"
#include "game/board/model/TileModels.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::SceneObject;

namespace {

// Position of an item in the trunk.
struct ItemData {
    Engine::Vector2 localPos = {0, 0};
    float scale = 1;
    int layer = 3;
    bool isOnItsSide = false;
};

constexpr ItemData two[] = {{{-0.9f, -0.22f}}, {{0.68f, -0.22f}}};
constexpr ItemData three[] = {{{-1.18f, -0.65f}}, {{0, -0.65f}}, {{1.12f, -0.65f}}};
constexpr ItemData four[] = {{{-0.98f, 0.44f}, 1, 3, true}, {{0.63f, 0.44f}, 1, 3, true},
                             {{-0.98f, -0.81f}, 1, 3, true}, {{0.63f, -0.81f}, 1, 3, true}};
constexpr ItemData five[] = {{{-1.18f, 0.56f}}, {{0, 0.56f}}, {{1.12f, 0.56f}},
                             {{-0.98f, -0.86f}, 1, 4, true}, {{0.63f, -0.86f}, 1, 4, true}};
constexpr ItemData six[] = {{{-1.18f, 0.65f}, 0.9f}, {{0, 0.65f}, 0.9f}, {{1.12f, 0.65f}, 0.9f},
                            {{-1.18f, -0.65f}, 0.9f}, {{0, -0.65f}, 0.9f}, {{1.12f, -0.65f}, 0.9f}};
constexpr ItemData eight[] = {{{-1.42f, 0.39f}, 0.7f}, {{-0.57f, 0.39f}, 0.7f}, {{0.28f, 0.39f}, 0.7f},
                              {{1.11f, 0.39f}, 0.7f}, {{-1.42f, -0.7f}, 0.7f}, {{-0.57f, -0.7f}, 0.7f},
                              {{0.28f, -0.7f}, 0.7f}, {{1.11f, -0.7f}, 0.7f}};
// Indexed by the number of items that the trunk needs.
constexpr std::span<const ItemData> layouts[] = {{}, {}, two, three, four, five, six, eight, eight};

ItemData GetItemData(int position, int goal) {
    Assert::IsTrue(position < goal, "pos < goal");
    if (goal < 0 || goal >= std::ssize(layouts) || position >= std::ssize(layouts[goal])) return {};
    return layouts[goal][position];
}

// Indexed by LuggageType.
constexpr Engine::Color strapColors[] = {{}, {0.25f, 0.6f, 1, 1}, {1, 0.45f, 0.75f, 1}, {1, 0.82f, 0.2f, 1}};

}  // namespace

REGISTER_COMPONENT(TrunkTileView)

// Templates have other names for some fields: those in quotes.
void TrunkTileView::Describe(Engine::Fields& fields) {
    TileView::Describe(fields);
    LIST_FIELDS(fields, amountText, amountGo);
    fields("layer1Renderer", frontRenderer);
    LIST_FIELDS(fields, strapsRenderer, openStraps, closedStraps, itemRendererTemplate);
}

// Called once for each copy of the template. Logs a warning for each part that is missing there. The warnings contain the names
// that the parts have in the template.
void TrunkTileView::OnCreate() {
    TileView::OnCreate();
    Assert::IsNotNull(amountText, "amountText");
    Assert::IsNotNull(amountGo, "amountGo");
    Assert::IsNotNull(frontRenderer, "layer1Renderer");
    Assert::IsNotNull(itemRendererTemplate, "itemRendererTemplate");
}

// Shows a trunk, a large tile that collects the luggage on the board. It is still empty.
void TrunkTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    const TrunkTileModel& trunk = *model->As<TrunkTileModel>();
    frontRenderer->SetSprite(setData->openTrunkLayer1Sprite);   // the front of the trunk, which hides a part of the luggage
    // Some trunks only accept luggage of one color. They have straps of this color.
    const LuggageType color = trunk.GetLuggageType();
    const bool hasStraps = color != LuggageType::All;
    strapsRenderer->SetEnabled(hasStraps);
    if (hasStraps) strapsRenderer->SetColor(strapColors[static_cast<std::size_t>(color)]);
    ClearItems();
    ShowOpen(trunk.isOpen);
}

void TrunkTileView::SetGoal(int newGoal) {
    goal = newGoal;
    UpdateAmount();
}

void TrunkTileView::UpdateAmount() { amountText->SetText(fmt::format("{}/{}", collected, goal)); }

// Adds a piece of luggage to the open trunk. Its place and size depend on how many pieces the trunk needs.
void TrunkTileView::AddItem(const Engine::SpriteRef& sprite) {
    const ItemData data = GetItemData(collected, goal);
    auto& item = SceneObject::Instantiate(itemRendererTemplate, itemRendererTemplate->GetTransform().GetParent());
    item.SetSprite(sprite);
    item.SetSortingOrder(data.layer);
    Engine::Transform& place = item.GetTransform();
    place.SetLocalScale(Engine::Vector3(data.scale));
    place.SetLocalPosition({data.localPos, 0});
    if (data.isOnItsSide) place.SetEuler({0, 180, -90});
    item.GetObject().SetActive(true);
    itemRenderers.push_back(item);
    ++collected;
    UpdateAmount();
}

// Called when the player undoes a move that has put luggage into the trunk.
void TrunkTileView::RemoveLastItem() {
    itemRenderers.back()->GetObject().Destroy();
    itemRenderers.pop_back();
    --collected;
    UpdateAmount();
}

void TrunkTileView::ClearItems() {
    for (const auto& item : itemRenderers) item->GetObject().Destroy();
    itemRenderers.clear();
}

TrunkViewData TrunkTileView::GetData() const {
    TrunkViewData data{.goal = goal, .collected = collected};
    for (const auto& item : itemRenderers) data.sprites.push_back(item->GetSprite());
    return data;
}

// After a shuffle, a trunk has a new view. Shows the luggage that was already in the trunk.
void TrunkTileView::ApplyData(const TrunkViewData& data) {
    SetGoal(data.goal);
    ClearItems();
    for (const auto& sprite : data.sprites) AddItem(sprite);
}

// Shows the trunk open, with its luggage and their number, or closed.
void TrunkTileView::ShowOpen(bool isOpen) {
    ShowBody(setData->GetSpriteForTrunk(isOpen));
    amountGo->SetActive(isOpen);
    frontRenderer->SetEnabled(isOpen);
    strapsRenderer->SetSprite(isOpen ? openStraps : closedStraps);
    if (GetUpperLayerTransform()) GetUpperLayerTransform()->GetObject().SetActive(isOpen);   // the lid
    for (const auto& item : itemRenderers) item->SetEnabled(isOpen);
}

// Called when there is no more luggage for the trunk.
CommandEnumerator TrunkTileView::CloseTrunkAndDisappear() {
    CloseTrunk();
    co_yield Commands::ScaleTo(*this, 1.1f, 0.05, Ease::InOutSin());
    co_yield Commands::ScaleTo(*this, 1, 0.05, Ease::InOutSin());
    co_yield Commands::ScaleTo(*this, 0, 0.25, Ease::InOutBounce());
    GetObject().SetActive(false);
}

}  // namespace Corvex::Zuzivaz
