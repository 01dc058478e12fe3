#pragma once

#include <deque>
#include <exception>
#include <filesystem>

#include "engine/core/Event.h"
#include "sdk/analytics/store/MessageStore.h"

namespace Vantor::AnalyticsSdk {

// Saves message boxes on disk until they are delivered, each in its own file. The modification times of the files give
// the order of the queue.
//
// After the first disk error, this class stops reading and writing until the next start.
class MessageBoxPersistence {
public:
    MessageBoxPersistence(const std::filesystem::path& folder, std::uint64_t maxStorageBytes);

    std::deque<std::string> Start();   // returns the ids of earlier runs' boxes, oldest first

    bool Store(AvroMessageBox& box);   // if the box is already stored, moves it to the end of the queue
    std::shared_ptr<AvroMessageBox> Retrieve(const std::string& id);   // null if the box can't be read
    void Delete(AvroMessageBox& box);
    void Clear();

    bool IsEnabled() const { return isEnabled; }
    std::uint64_t GetStorageBytesUsed() const { return storageBytesUsed; }

    Engine::Event<std::exception_ptr, const std::string&> onPersistenceError;
    Engine::Event<bool> onPersistenceFull;   // true if the storage is full, false if there is space again

private:
    // Runs `work`. If it throws, logs the error, stops all reading and writing, and returns false.
    template <class F>
    bool Try(const std::string& errorMessage, const std::filesystem::path& path, const F& work);
    bool MoveToEnd(AvroMessageBox& box);
    void FreeStorage(std::uint64_t bytes);

    const std::filesystem::path folder;
    const std::uint64_t maxStorageBytes;
    bool isEnabled = true;
    bool isStorageFull = false;
    std::uint64_t storageBytesUsed = 0;
};

}  // namespace Vantor::AnalyticsSdk
