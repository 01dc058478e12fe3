#pragma once

#include <vector>

#include "game/config/documents/BaseConfiguration.h"
#include "game/config/records/TileSetEventRecords.h"

namespace Corvex {

extern template class BaseConfiguration<TileSetEventConfigurationWrapper>;

// The pool of tile-set events that the server drew for the player.
class TileSetEventConfiguration : public BaseConfiguration<TileSetEventConfigurationWrapper> {
public:
    TileSetEventConfiguration() : BaseConfiguration("TileSetEventConfiguration") { Clear(); }

    int GetTileSetCount() const { return static_cast<int>(GetEventWrapper().size()); }
    const std::vector<TilesetEventWrapper>& GetEventWrapper() const;
    Engine::UtcTime GetCreationDate() const;

    void ResetCreationDate();   // from the next load on
    void Clear() { configuration = std::make_shared<TileSetEventConfigurationWrapper>(); }

protected:
    void OnLoaded() override;
};

}  // namespace Corvex
