#pragma once

#include "game/menu/EventBlock.h"

namespace Corvex::Zuzivaz {

class TileSetEventItem;

// The place of the tile-set event on the events page.
class EventBlockTileSets : public EventBlock {
public:
    bool IsReached() const override;
    int GetFirstLevel() const override;
    void Refresh() override;
    void OnPageOpened() override;   // which a tutorial may wait for
    int GetClaimableCount() const override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<TileSetEventItem> eventItem;
};

}  // namespace Corvex::Zuzivaz
