#pragma once

#include "sdk/analytics/AnalyticsStatus.h"
#include "sdk/analytics/store/MessageBoxPersistence.h"

namespace Vantor::AnalyticsSdk {

// The message boxes that the collector hasn't received yet, including those of earlier runs. The first boxes are also
// cached in memory. If the disk is full, new boxes exist only in the cache, and are lost if the cache is full, too.
class MessageBoxQueue {
public:
    using Box = std::shared_ptr<AvroMessageBox>;
    struct Limits {
        std::size_t cacheSize = 20;      // maximum number of boxes in memory
        std::size_t reloadLimit = 1;     // number of boxes that are read from disk at a time
        std::uint64_t maxStorageBytes = 100'000'000;
    };
    MessageBoxQueue(const std::filesystem::path& folder, const Limits& limits, AnalyticsStatus& status);

    void Start();                        // finds the boxes of earlier runs
    void Enqueue(Box box);               // moves the box to the end if it is already in the queue
    Box Peek();                          // the next box to send, or null
    void Remove(Box box);                // call this when the collector has accepted or refused the box
    void Clear();

    std::size_t GetSize() const { return ids.size(); }

    Engine::Event<std::exception_ptr, const std::string&> onQueueError;   // the exception can be null

private:
    void ForgetBoxesOnDisk();
    void Reload();
    void UpdateStatus();

    const Limits limits;
    AnalyticsStatus& status;
    MessageBoxPersistence persistence;
    std::deque<std::string> ids;
    std::deque<Box> cache;
};

}  // namespace Vantor::AnalyticsSdk
