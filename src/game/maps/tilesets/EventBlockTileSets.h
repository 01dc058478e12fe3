#pragma once

#include "game/menu/EventBlock.h"

namespace Corvex::Zuzivaz {

class TileSetEventItem;

// The part of the events page that shows the tile set event.
class EventBlockTileSets : public EventBlock {
public:
    bool IsReached() const override;
    int GetFirstLevel() const override;
    void Refresh() override;
    void OnPageOpened() override;   // tells a waiting tutorial where the play button is
    int GetClaimableCount() const override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<TileSetEventItem> eventItem;
};

}  // namespace Corvex::Zuzivaz
