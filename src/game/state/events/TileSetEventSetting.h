#pragma once

#include <algorithm>
#include <array>

#include "game/foundation/settings/Setting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// The day's draw of three tile sets, and how the player has fared with it. Each place is one level: it is started once, won or
// not, and who wins all three is given stones for their tile sets.
class TileSetEventSetting : public Setting<> {
public:
    static constexpr int slots = 3;
    static constexpr int noTileSet = -1;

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
    bool TileSetEventsExist() const {
        return ids[0].GetValue() != noTileSet && ids[1].GetValue() != noTileSet && ids[2].GetValue() != noTileSet;
    }
    bool HasLevelToPlay() const { return TileSetEventsExist() && GetLevelsPlayedInSession() < slots; }
    bool IsGiftClaimable() const { return !GetGiftClaimed() && GetTileSetWon(0) && GetTileSetWon(1) && GetTileSetWon(2); }

    PROPERTY(int, LevelsPlayedInSession, levelsPlayedInSession)   // also the next level's place
    PROPERTY(int, LevelsPlayed, levelsPlayed)                     // in all draws
    PROPERTY(float, WinChance, winChance)
    PROPERTY(float, HardLevelWinChance, hardLevelWinChance)
    PROPERTY(int, HardLevelIndex, hardLevelIndex)                 // its place, or -1
    PROPERTY(bool, CanBeUpdated, canBeUpdated)                    // a new draw waits until the gift is claimed
    PROPERTY(bool, GiftClaimed, giftClaimed)
    PROPERTY(bool, SelectedTilesetFirstTime, selectedTilesetFirstTime)

    PROPERTY(bool, NewTileSetUnlocked, newTileSetUnlocked)        // and not looked at since
    Engine::Event<Setting<>&>& NewTileSetUnlockedChanged() { return newTileSetUnlocked.changed; }

    // The level that was chosen for the next place; (0, 0) is none.
    WorldLevelIndex GetCachedLevelWorldLevelIndex() const {
        return {cachedWorldIndex.GetValue(), cachedLevelIndex.GetValue()};
    }
    void SetCachedLevelWorldLevelIndex(WorldLevelIndex index) {
        cachedWorldIndex.SetValue(index.worldIndex);
        cachedLevelIndex.SetValue(index.levelIndex);
    }

    void CountLevel() {   // which has begun
        SetLevelsPlayedInSession(std::min(GetLevelsPlayedInSession() + 1, slots));
        SetLevelsPlayed(GetLevelsPlayed() + 1);
    }

    // From the moment when the player asks for a level until he is back. Only for as long as the game runs.
    bool IsInLevel() const { return isInLevel; }
    void SetIsInLevel(bool isIn) {
        if (std::exchange(isInLevel, isIn) && !isIn) levelLeft();
    }
    Engine::Event<> levelLeft;   // also if he never came there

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
