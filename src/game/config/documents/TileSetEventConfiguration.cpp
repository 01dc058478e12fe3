#include "game/config/documents/TileSetEventConfiguration.h"

namespace Corvex {

template class BaseConfiguration<TileSetEventConfigurationWrapper>;

const std::vector<TilesetEventWrapper>& TileSetEventConfiguration::GetEventWrapper() const {
    static const std::vector<TilesetEventWrapper> none;
    return configuration ? configuration->currentPool : none;
}

Engine::UtcTime TileSetEventConfiguration::GetCreationDate() const {
    return configuration ? configuration->GetCreationDate() : Engine::UtcTime();
}

void TileSetEventConfiguration::ResetCreationDate() {
    if (configuration) configuration->creationDate = 0;
}

void TileSetEventConfiguration::OnLoaded() {
    if (configuration) configuration->InitEvents();
}

}  // namespace Corvex
