#pragma once

#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex::Zuzivaz {

// Draws three random tile sets every night. The player can then collect stones for these tile sets in three levels. The next draw
// is delayed while the player is in one of the levels, or hasn't claimed the gift for winning all three.
class TileSetEvents : public Engine::Component {
public:
    using TileSet = ContentContainer::TileSet;

    // The result of a draw. `events` is empty if there is no tile set left to collect.
    struct TileSetEventsData {
        std::vector<const TileSet*> events;   // three tile sets; the same tile set can be in the list several times
        float winChance = 1;
        float hardLevelWinChance = 0.01f;
        int hardLevelIndex = -1;
        std::vector<int> expiredEventIds;     // seasonal tile sets whose stones the player loses
    };

    Engine::Event<> tileSetEventsUpdated;

    static bool IsMinTileSetsEventLevelReached();
    // True if the player has reached the required level, and the current draw can be shown.
    bool IsReady() const { return tileSetEventsReady; }
    // True if there has been a draw since the game was started.
    bool HasReplacedLevels() const { return hasReplacedLevels; }

    // True if the player can still collect a tile set at this time of the year.
    static bool HasTileSetsToWin();
    void TryReplaceLevels();
    static TileSetEventsData DrawTileSets();

protected:
    void OnStart() override { StartRoutine(BeginWhenPlayerIsLoaded()); }
    void OnUpdate() override;

private:
    Engine::Routine BeginWhenPlayerIsLoaded();
    void StartIfUnlocked();
    void OnMaxLevelChanged(Setting<>&);
    void ReportNewTileSets(Setting<>&);
    void StartNewDay();
    void ReplaceLevels(const TileSetEventsData& newLevels);
    static void RemoveStones(const std::vector<int>& expiredTileSets);
    static void SaveDraw(const TileSetEventsData& draw);
    static void ReportDraw(const TileSetEventsData& draw);

    bool hasStarted = false;
    bool tileSetEventsReady = false;
    bool hasReplacedLevels = false;
    std::vector<std::string> lastOwnedTileSets;   // tile sets that the player had at the last check, to notice new ones
};

}  // namespace Corvex::Zuzivaz
