#pragma once

#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex::Zuzivaz {

// Draws three tile sets each night, for the three levels in which the player can collect stones for them. As long as he plays
// one of these, or hasn't taken the gift that he has won, the old draw stays.
class TileSetEvents : public Engine::Component {
public:
    using TileSet = ContentContainer::TileSet;

    // A draw. Without any tile set that the player could still collect it is empty.
    struct TileSetEventsData {
        std::vector<const TileSet*> events;   // three, some of them more than once if there are fewer
        float winChance = 1;
        float hardLevelWinChance = 0.01f;
        int hardLevelIndex = -1;
        std::vector<int> expiredEventIds;     // their season is long over
    };

    Engine::Event<> tileSetEventsUpdated;

    static bool IsMinTileSetsEventLevelReached();
    bool IsTileSetEventsReady() const { return tileSetEventsReady; }             // and may be shown
    bool HasReceivedTileSetResponse() const { return receivedTileSetResponse; }  // there was a draw since the game began

    void TryUpdateTileSetEvents();
    static TileSetEventsData GetTileSetEvents();

protected:
    void OnStart() override { StartRoutine(BeginOncePlayerIsLoaded()); }
    void OnUpdate() override;

private:
    Engine::Routine BeginOncePlayerIsLoaded();
    void Check();
    void OnMaxLevelChanged(Setting<>&);
    void OnDocumentsReplaced();
    void OnTileSetsChanged(Setting<>&);
    void Expire();
    void Store(const TileSetEventsData& draw);

    bool hasStarted = false;
    bool tileSetEventsReady = false;
    bool receivedTileSetResponse = false;
    std::vector<std::string> owned;   // as last seen
};

}  // namespace Corvex::Zuzivaz
