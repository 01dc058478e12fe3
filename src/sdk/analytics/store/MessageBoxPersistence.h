#pragma once

#include <deque>
#include <exception>
#include <filesystem>

#include "engine/core/Event.h"
#include "sdk/analytics/store/MessageStore.h"

namespace Vantor::AnalyticsSdk {

// Keeps boxes on the disk, a file each, until they are delivered. The time of a file tells its place in the queue.
//
// After the first error of the disk it writes and reads no more while the program runs: what is there waits for the next
// start.
class MessageBoxPersistence {
public:
    MessageBoxPersistence(const std::filesystem::path& folder, std::uint64_t maxStorageBytes);

    std::deque<std::string> Start();   // finds the boxes of earlier runs, oldest first

    bool Store(AvroMessageBox& box);   // or puts it at the end, if it is there
    std::shared_ptr<AvroMessageBox> Retrieve(const std::string& id);   // none if it can't be read
    void Delete(AvroMessageBox& box);
    void Clear();

    bool IsEnabled() const { return isEnabled; }
    std::uint64_t GetStorageBytesUsed() const { return storageBytesUsed; }

    Engine::Event<std::exception_ptr, const std::string&> onPersistenceError;
    Engine::Event<bool> onPersistenceFull;   // or no longer

private:
    // False, and the end of all writing, if the work throws.
    template <class F>
    bool Try(const std::string& mistake, const std::filesystem::path& path, const F& work);
    void SetStorageBytesUsed(std::uint64_t bytes);

    const std::filesystem::path folder;
    const std::uint64_t maxStorageBytes;
    bool isEnabled = true;
    bool isStorageFull = false;
    std::uint64_t storageBytesUsed = 0;
};

}  // namespace Vantor::AnalyticsSdk
