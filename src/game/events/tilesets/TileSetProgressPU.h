#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class PopupTileSetItem;

struct TileSetProgressData : PopupDataBase {
    explicit TileSetProgressData(int id) : id(id) {}

    int id;   // ID of the tile set
};

// Shows the player's progress with one tile set.
class TileSetProgressPU : public PopupBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<PopupTileSetItem> tileSetItem;
    Engine::Handle<Engine::Text> hint;
};

}  // namespace Corvex::Zuzivaz
