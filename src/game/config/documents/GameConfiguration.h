#pragma once

#include <string>

#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/BaseConfiguration.h"

namespace Corvex {

extern template class BaseConfiguration<GameConfigurationWrapper>;

// Holds the game document, without which nothing runs: where there is no other, it is the one that the game comes with.
// Of a document kept by another version of the game only the backend's calendar is read: an update ends no event.
class GameConfiguration : public BaseConfiguration<GameConfigurationWrapper> {
public:
    GameConfiguration() : BaseConfiguration("GameConfiguration") {}

    void LoadBaseConfig();
    void LoadAfterUpdate();
    void UpdateContent(const std::string& rawJson) override;
    void LoadFromPrefs() override;

protected:
    void Check(const GameConfigurationWrapper& fresh) const override;
    void SaveToPrefs() override;
};

}  // namespace Corvex
