#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Saves the player's trees in the encrypted file "data.json". Save() takes a snapshot of all trees immediately, and
// writes it on a background thread. If several snapshots are waiting, only the newest is written.
//
// The previous file is kept, and is loaded if the latest can't be read. Files that can't be read are renamed, so they
// are never overwritten.
class EncryptedJsonFileStorage {
public:
    using Trees = Setting<>::Roots;

    static void Save(const Trees& trees, std::function<void()> written = {});   // `written` is called on the background thread
    static void Wait();                      // waits until the newest snapshot is written
    static bool HasFailed();                 // true if the last snapshot couldn't be written; it is lost, so call Save() again
    static bool Load(const Trees& trees);    // returns false and changes nothing if there is no readable file
    static void Clear();

    // Checkpoints are additional files in the same format. They are named by a GUID. Functions with an invalid GUID do nothing.
    struct CheckpointInfo {
        std::string uuid;
        Engine::UtcTime creationTime;
    };
    static bool CreateCheckpoint(const Trees& trees, const std::string& guid);
    static bool LoadCheckpoint(const Trees& trees, const std::string& guid);
    static void DeleteCheckpoint(const std::string& guid);
    static std::vector<CheckpointInfo> GetAllCheckpoints();   // oldest first
};

}  // namespace Corvex
