#include "game/events/tilesets/PopupTileSetItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupTileSetItem)

void PopupTileSetItem::Describe(Engine::Fields& fields) {
    BaseTileSetItem::Describe(fields);
    LIST_FIELDS(fields, frames, frame, check, collectingGo, lockedGo);
}

void PopupTileSetItem::OnCreate() {
    if (const auto button = GetComponent<Engine::Button>()) button->clicked.Add(*this, [this] { click(GetTileSetId()); });
}

// Shows the state, and moves the card: tile sets that the player is collecting come first, and locked tile sets last.
void PopupTileSetItem::SetCurrentState(TileSetState state) {
    if (currentState == state) return;
    currentState = state;
    frame->SetSprite(frames.at(static_cast<int>(state)));
    check->GetObject().SetActive(state == TileSetState::Selected);
    collectingGo->SetActive(state == TileSetState::Collecting);
    lockedGo->SetActive(state == TileSetState::Locked);
    // Only a tile set that the player is collecting shows how many days are left. Hides this text on all other cards. The function
    // of the base class is necessary, because SetDaysLeft() ignores calls for these cards.
    if (state != TileSetState::Collecting) BaseTileSetItem::SetDaysLeft(unlimited);
    if (state == TileSetState::Collecting) GetTransform().SetSiblingIndex(0);
    if (state == TileSetState::Locked) GetTransform().SetAsLastSibling();
}

void PopupTileSetItem::SetDaysLeft(int days) {
    if (currentState == TileSetState::Collecting) BaseTileSetItem::SetDaysLeft(days);
}

}  // namespace Corvex::Zuzivaz
