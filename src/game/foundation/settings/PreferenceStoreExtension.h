#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex::Extension {

// Keeps the leaves of the player's state in the preference store, and a copy of all that was ever written there in the
// file "backup.json", from which a store that was lost is filled again. The copy is written on a thread of its own.
class PreferenceStoreExtension {
public:
    static inline bool showDebug = false;               // log every entry

    // If the program is killed, all of the entries are there or none. Who has never played a level gets no backup.
    static void SaveToPrefs(const SettingTexts& entries, int maxEngagedLevel);
    // Everything below the roots. What the store has of entries that are gone would come back with them, so it goes
    // too.
    static void SaveAllToPrefs(const Setting<>::Roots& roots, int maxEngagedLevel);
    static void Save();                                 // what was saved is now safe from a power cut too

    static void LoadFromPrefs(SettingTexts& entries);   // those that the store lacks keep their text

    static bool HasBackup();
    static bool LoadBackupIntoPrefs();                  // what the store lacks; false if it lacks nothing
    static void DeleteBackup();
    static void WaitForBackup();                        // until it is written
};

}  // namespace Corvex::Extension
