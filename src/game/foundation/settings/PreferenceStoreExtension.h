#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex::Extension {

// Saves the player's state in the preference store. The file "backup.json" has a copy of everything that
// was saved. If the store is lost, it is restored from this backup. The backup is written on a background thread.
class PreferenceStoreExtension {
public:
    static inline bool showDebug = false;               // logs each entry that is saved or loaded

    // If the program is killed during this call, either all entries are saved or none. The backup is only written if
    // `maxEngagedLevel` is above 0, so players who have never played a level have no backup.
    static void SaveToPrefs(const SettingTexts& entries, int maxEngagedLevel);
    // Saves all settings below the roots. Also deletes all entries from the store whose settings no longer exist. Otherwise,
    // these settings would reappear when the store is loaded.
    static void SaveAllToPrefs(const Setting<>::Roots& roots, int maxEngagedLevel);
    static void Save();                                 // writes the store to disk, so that it also survives a power failure

    static void LoadFromPrefs(SettingTexts& entries);   // only changes the entries that the store has

    static bool HasBackup();
    static bool LoadBackupIntoPrefs();                  // restores entries that the store lacks; false if there are none
    static void DeleteBackup();
    static void WaitForBackup();                        // waits until the backup has been written
};

}  // namespace Corvex::Extension
