#pragma once

#include <string>

#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/BaseConfiguration.h"

namespace Corvex {

extern template class BaseConfiguration<GameConfigurationWrapper>;

// Holds the game document, which must always exist: if no document was saved, the built-in document is used. If the saved document
// is from another version of the game, only the backend's calendar is taken from it, so that events continue after an update.
class GameConfiguration : public BaseConfiguration<GameConfigurationWrapper> {
public:
    GameConfiguration() : BaseConfiguration("GameConfiguration") {}

    void LoadBaseConfig();
    void LoadAfterUpdate();
    void UpdateContent(const std::string& rawJson) override;
    void LoadFromPrefs() override;

protected:
    void Prepare(GameConfigurationWrapper& newDocument) const override;
    void SaveToPrefs() override;
};

}  // namespace Corvex
