#pragma once

#include "sdk/analytics/AnalyticsStatus.h"
#include "sdk/analytics/store/MessageBoxPersistence.h"

namespace Vantor::AnalyticsSdk {

// The boxes that the collector hasn't taken yet, through all starts of the program. The first ones are in memory, too. A
// box that the disk has no room for is only there, and lost once too many wait.
class MessageBoxQueue {
public:
    using Box = std::shared_ptr<AvroMessageBox>;
    struct Limits {
        std::size_t cacheSize = 20;      // in memory
        std::size_t reloadLimit = 1;     // read at once
        std::uint64_t maxStorageBytes = 100'000'000;
    };
    MessageBoxQueue(const std::filesystem::path& folder, const Limits& limits, AnalyticsStatus& status);

    void Start();                        // with what earlier runs have left
    void Enqueue(const Box& box);        // at the end, also if it was in the queue
    Box Peek();                          // the next one to send
    void Remove(const Box& box);         // it was delivered, or refused
    void Clear();

    std::size_t GetSize() const { return ids.size(); }

    Engine::Event<std::exception_ptr, const std::string&> onQueueError;   // there may be no error but the text

private:
    void Reload();
    void UpdateStatus();

    const Limits limits;
    AnalyticsStatus& status;
    MessageBoxPersistence persistence;
    std::deque<std::string> ids;
    std::deque<Box> cache;
};

}  // namespace Vantor::AnalyticsSdk
