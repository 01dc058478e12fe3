#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Keeps the player's trees in the enciphered file "data.json", and in checkpoints of the same kind that are named by a
// GUID. Every write is a snapshot of all of them. It is taken at once and written on a thread of its own; if another
// comes while the last is still being written, the newest is written next.
//
// The state before the last lies beside it, and serves when the last can't be read. Nothing that can't be read is written
// over: it makes way under another name.
class EncryptedJsonFileStorage {
public:
    using Trees = Setting<>::Roots;

    static void Save(const Trees& trees, std::function<void()> written = {});   // told on that thread
    static void Wait();                      // until the newest snapshot is written
    static bool HasFailed();                 // to write it: it is gone, and only another Save brings it to the disk
    static bool Load(const Trees& trees);    // false, and the trees as they were, without a file that can be read
    static void Clear();

    // What is no GUID names no checkpoint.
    struct CheckpointInfo {
        std::string uuid;
        Engine::UtcTime creationTime;
    };
    static bool CreateCheckpoint(const Trees& trees, const std::string& guid);
    static bool LoadCheckpoint(const Trees& trees, const std::string& guid);
    static void DeleteCheckpoint(const std::string& guid);
    static std::vector<CheckpointInfo> GetAllCheckpoints();   // the oldest first
};

}  // namespace Corvex
