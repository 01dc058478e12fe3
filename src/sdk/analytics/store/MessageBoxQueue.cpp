#include "sdk/analytics/store/MessageBoxQueue.h"

#include <algorithm>

#include "sdk/common/logging/Logger.h"

namespace Vantor::AnalyticsSdk {
namespace {

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.AnalyticsSdk.Store.MessageBoxQueue");

// Logs that a message box was added to the queue or removed from it. It contains several analytics events, which are sent together.
void LogBox(const char* action, const AvroMessageBox& box, std::size_t queued, std::size_t cached) {
    log.Trace([&] {
        return fmt::format("{} MesssageBox {} of size {} bytes.\nQueue size {}, cache size {}", action, box.id,
                           box.avroBytes->size(), queued, cached);
    });
}

}  // namespace

// Analytics events are sent in packets, the "message boxes". This queue keeps them until the server has received them, and saves
// them on disk (`persistence`). If that fails, the queue reports it, and keeps new boxes in memory only.
MessageBoxQueue::MessageBoxQueue(const std::filesystem::path& folder, const Limits& limits, AnalyticsStatus& status)
    : limits(limits), status(status), persistence(folder, limits.maxStorageBytes) {
    persistence.onPersistenceError.Add([this](const std::exception_ptr& error, const std::string& message) {
        onQueueError(error, message);
    });
    persistence.onPersistenceFull.Add([this](bool isFull) {
        this->status.SetStorage(isFull ? AnalyticsStatusStorage::Full : AnalyticsStatusStorage::Available);
        if (isFull) onQueueError(nullptr, "MessageBox storage exceeded maximum allowed, loss of MessageBoxes likely.");
    });
}

void MessageBoxQueue::Start() { ids = persistence.Start(); }

// Analytics events wait in packets ("boxes") until they can be sent. Adds a box to the end of the queue, or moves it there if it
// couldn't be sent. `ids` lists all boxes of the queue. Each box is saved on disk, kept in memory (`cache`), or both.
void MessageBoxQueue::Enqueue(Box box) {
    std::erase(ids, box->id);
    std::erase(cache, box);
    const bool isOnDisk = persistence.Store(*box);   // false if the disk is full or damaged
    if (!persistence.IsEnabled()) ForgetBoxesOnDisk();
    // If the queue is already long, this box isn't kept in memory, but read from disk when it is its turn.
    const bool isInMemory = ids.size() < limits.cacheSize;
    if (isInMemory) cache.push_back(box);
    if (isOnDisk || isInMemory) ids.push_back(box->id);   // if it is in neither place, its events are lost
    LogBox("Enqueuing", *box, ids.size(), cache.size());
    UpdateStatus();
}

// Called after a disk error, because the disk isn't read again until the next start of the game. Only packets of events that are in
// memory stay in the queue.
void MessageBoxQueue::ForgetBoxesOnDisk() {
    std::erase_if(ids, [&](const std::string& id) {
        const bool isInMemory = std::ranges::find(cache, id, &AvroMessageBox::id) != cache.end();
        return !isInMemory;
    });
}

MessageBoxQueue::Box MessageBoxQueue::Peek() {
    if (cache.empty()) Reload();
    return cache.empty() ? nullptr : cache.front();
}

// Reads the first boxes of the queue from disk into the cache, which is empty before.
void MessageBoxQueue::Reload() {
    while (cache.size() < std::min(limits.reloadLimit, ids.size())) {
        const std::size_t next = cache.size();   // the index of the first box that isn't in the cache yet
        if (const Box box = persistence.Retrieve(ids[next])) {
            cache.push_back(box);
        } else {   // the box can't be read
            ids.erase(ids.begin() + static_cast<std::ptrdiff_t>(next));
        }
    }
    UpdateStatus();
}

// Removes a box of events from memory and disk, because the server has received it or never will.
void MessageBoxQueue::Remove(Box box) {
    std::erase(ids, box->id);
    std::erase(cache, box);
    persistence.Delete(*box);
    LogBox("Dequeuing", *box, ids.size(), cache.size());
    UpdateStatus();
}

// Deletes all analytics events that wait to be sent, from memory and from the disk.
void MessageBoxQueue::Clear() {
    ids.clear();
    cache.clear();
    persistence.Clear();
    UpdateStatus();
}

void MessageBoxQueue::UpdateStatus() {
    const bool isFull = cache.size() >= limits.cacheSize;
    status.SetMemory(isFull ? AnalyticsStatusMemory::Full : AnalyticsStatusMemory::Available);
}

}  // namespace Vantor::AnalyticsSdk
