#pragma once

#include <vector>

#include "game/config/documents/BaseConfiguration.h"
#include "game/config/records/TileSetEventRecords.h"

namespace Corvex {

extern template class BaseConfiguration<TileSetEventConfigurationWrapper>;

// The tile set events that the server has selected for the player.
class TileSetEventConfiguration : public BaseConfiguration<TileSetEventConfigurationWrapper> {
public:
    TileSetEventConfiguration() : BaseConfiguration("TileSetEventConfiguration") { Clear(); }

    int GetTileSetCount() const { return static_cast<int>(GetEventWrapper().size()); }
    const std::vector<TilesetEventWrapper>& GetEventWrapper() const;
    Engine::UtcTime GetCreationDate() const;

    void ResetCreationDate();   // clears the saved date; GetCreationDate() returns the old date until the document is loaded again
    void Clear() { configuration = std::make_shared<TileSetEventConfigurationWrapper>(); }

protected:
    void OnLoaded() override;
};

}  // namespace Corvex
