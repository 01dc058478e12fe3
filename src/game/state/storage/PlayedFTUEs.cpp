#include "game/tutorials/IPlayedFTUEs.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// Saves the played tutorials as a part of the player's progress.
class PlayedFTUEs : public Engine::Component, public IPlayedFTUEs {
public:
    bool HasPlayedFTUE(const std::string& name) const override { return GetPlayer().GetProgress().GetPlayedFTUEs().contains(name); }

    void AddPlayedFTUE(const std::string& name) override {
        auto played = GetPlayer().GetProgress().GetPlayedFTUEs();
        played.insert(name);
        GetPlayer().GetProgress().SetPlayedFTUEs(played);
    }

    void SyncPlayedFTUEs() override { GetPlayer().SyncWithServer(); }

private:
};

REGISTER_COMPONENT(PlayedFTUEs)

}  // namespace Corvex
