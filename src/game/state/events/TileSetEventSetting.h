#pragma once

#include <algorithm>
#include <array>

#include "game/foundation/settings/Setting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// The daily event with three tile sets, and the player's results. Each tile set has one level, which can only be started
// once. Players who win all three levels get pieces for their tile sets.
class TileSetEventSetting : public Setting<> {
public:
    static constexpr int slots = 3;
    static constexpr int noTileSet = -1;

    // Some values have other names in the backend than on this device. They are passed as the second argument.
    TileSetEventSetting() {
        SetName("tileSetEvent");
        AddSyncedSettings(levelsPlayedInSession, levelsPlayed);
        AddSyncedSetting(winChance, "defaultWinChance");
        AddSyncedSetting(hardLevelWinChance, "hardWinChance");
        AddSyncedSetting(hardLevelIndex);
        AddSyncedSetting(ids[0], "firstTileSetId");
        AddSyncedSettings(canBeUpdated, won[0], ids[1], won[1], ids[2], won[2], cachedWorldIndex, cachedLevelIndex,
                          newTileSetUnlocked, giftClaimed, selectedTilesetFirstTime);
    }

    int GetTileSetId(int slot) const { return IsSlot(slot) ? ids[slot].GetValue() : noTileSet; }
    void SetTileSetId(int slot, int id) {
        if (IsSlot(slot)) ids[slot].SetValue(id);
    }
    void ResetTileSetId(int slot) { SetTileSetId(slot, noTileSet); }
    bool GetTileSetWon(int slot) const { return IsSlot(slot) && won[slot].GetValue(); }
    void SetTileSetWon(int slot, bool isWon) {
        if (IsSlot(slot)) won[slot].SetValue(isWon);
    }
    bool HasLevels() const {
        return ids[0].GetValue() != noTileSet && ids[1].GetValue() != noTileSet && ids[2].GetValue() != noTileSet;
    }
    bool HasLevelToPlay() const { return HasLevels() && GetLevelsPlayedInSession() < slots; }
    bool IsGiftClaimable() const { return !GetGiftClaimed() && GetTileSetWon(0) && GetTileSetWon(1) && GetTileSetWon(2); }

    // Each day, the player gets three new levels, and can play each of them once. If they win all three, they can claim a gift. It
    // contains pieces of tile sets, which are other pictures for the tiles.
    PROPERTY(int, LevelsPlayedInSession, levelsPlayedInSession)   // how many of these three levels the player has started
    PROPERTY(int, LevelsPlayed, levelsPlayed)                     // how many such levels they have started on all days so far
    PROPERTY(float, WinChance, winChance)                         // how likely the player wins a normal level; 1 is the easiest
    PROPERTY(float, HardLevelWinChance, hardLevelWinChance)       // the same for the hard level
    PROPERTY(int, HardLevelIndex, hardLevelIndex)                 // 0, 1 or 2; -1 if none of the three levels is hard
    PROPERTY(bool, CanBeUpdated, canBeUpdated)                    // true if new levels wait until the player claims the last gift
    PROPERTY(bool, GiftClaimed, giftClaimed)
    PROPERTY(bool, SelectedTilesetFirstTime, selectedTilesetFirstTime)   // true once the player has chosen their first tile set

    PROPERTY(bool, NewTileSetUnlocked, newTileSetUnlocked)        // true until the player looks at their new tile set
    Engine::Event<Setting<>&>& NewTileSetUnlockedChanged() { return newTileSetUnlocked.changed; }

    // The level that was selected as the next one. {0, 0} if none is selected.
    WorldLevelIndex GetCachedLevelWorldLevelIndex() const {
        return {cachedWorldIndex.GetValue(), cachedLevelIndex.GetValue()};
    }
    void SetCachedLevelWorldLevelIndex(WorldLevelIndex index) {
        cachedWorldIndex.SetValue(index.worldIndex);
        cachedLevelIndex.SetValue(index.levelIndex);
    }

    void CountLevel() {   // call this when a level has started
        SetLevelsPlayedInSession(std::min(GetLevelsPlayedInSession() + 1, slots));
        SetLevelsPlayed(GetLevelsPlayed() + 1);
    }

    // True from the moment when the player opens a level until they are back on the map. Not saved.
    bool IsInLevel() const { return isInLevel; }
    void SetIsInLevel(bool isIn) {
        const bool hasLeft = isInLevel && !isIn;
        isInLevel = isIn;
        if (hasLeft) levelLeft();
    }
    Engine::Event<> levelLeft;   // raised when the player is back on the map, even if the level failed to open

private:
    static bool IsSlot(int slot) { return 0 <= slot && slot < slots; }

    Setting<int> levelsPlayedInSession{"levelsPlayedInSession", 0};
    Setting<int> levelsPlayed{"levelsPlayed", 0};
    Setting<float> winChance{"difficulty", 1.0f};
    Setting<float> hardLevelWinChance{"hardLevelDifficulty", 1.0f};
    Setting<int> hardLevelIndex{"hardLevelIndex", 0};
    std::array<Setting<int>, slots> ids{Setting<int>{"firstTileSetEvent", noTileSet},
                                        Setting<int>{"secondTileSetId", noTileSet},
                                        Setting<int>{"thirdTileSetId", noTileSet}};
    Setting<bool> canBeUpdated{"canBeUpdated", false};
    std::array<Setting<bool>, slots> won{Setting<bool>{"firstWon", false}, Setting<bool>{"secondWon", false},
                                         Setting<bool>{"thirdWon", false}};
    Setting<int> cachedWorldIndex{"tileSetCachedWorldIndex", -1};
    Setting<int> cachedLevelIndex{"tileSetCachedLevelIndex", -1};
    Setting<bool> newTileSetUnlocked{"newTileSetUnlocked", false};
    Setting<bool> giftClaimed{"giftClaimed", false};
    Setting<bool> selectedTilesetFirstTime{"selectedTilesetFirstTime", false};
    bool isInLevel = false;
};

}  // namespace Corvex
