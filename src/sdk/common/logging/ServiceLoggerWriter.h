#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>

#include "engine/core/Log.h"
#include "sdk/common/collections/MemoryCache.h"
#include "sdk/common/context/CommonContext.h"
#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/http/BackOff.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Sends records to the maker's log service: those of a short while together, and equal ones as one entry with its count.
// What the service doesn't take is sent again until it does.
//
// When the program goes into the background, all that has not arrived is written to files, for it may never come back.
// Each batch has a folder, with one file an entry, and a mark once it was sent.
//
// Records come from all threads; all else happens on the main one. Nothing is logged under the lock.
class ServiceLoggerWriter : public ILogWriter, public std::enable_shared_from_this<ServiceLoggerWriter> {
public:
    struct Options {
        Uri endpoint;
        std::shared_ptr<IHttpService> httpService;
        std::shared_ptr<IExecutor> executor;
        std::shared_ptr<CommonContext> context;
        std::shared_ptr<ICommonAppBehavior> appBehavior;
        std::shared_ptr<IBackOff> retryBackoff;
        int httpTimeout = 5000;                             // milliseconds
        int minLatency = 100, maxLatency = 250;             // after the last record, and after the first
        int maxQueueSize = 100;
        std::filesystem::path cacheDir;                     // none: nothing is kept
        LogLevel minLogLevel = LogLevel::Info;
        bool engineLogging = false;                         // what the engine logs is sent too
    };

    static std::shared_ptr<ServiceLoggerWriter> Create(const Options& options);
    ~ServiceLoggerWriter() override;

    std::string GetId() const override { return "Service"; }
    void Write(const LogInfo& info) override;

private:
    using Path = std::filesystem::path;

    struct QueueEntry {   // as the service reads it
        std::string guid;
        int visits = 1;   // records that it stands for; the first one gives all else but the level
        LogLevel level = LogLevel::None;
        std::optional<std::string> category, message, logContext, exception, stackTrace;
        std::int64_t epochMs = 0;
        std::optional<std::string> method, path;
        int line = 0;

        std::string GetKey() const { return category.value_or("") + '$' + message.value_or(""); }
    };
    struct Batch {
        std::vector<QueueEntry> entries;
        Path folder;
    };

    explicit ServiceLoggerWriter(const Options& options);
    void Start();
    void Load(const Path& folder);
    void CaptureEngineLog(const std::string& message, const std::string& stack, Engine::LogType type);

    void Enqueue(const QueueEntry& entry);
    void StartTimers();
    void SendQueue();

    void Send(const std::shared_ptr<Batch>& batch);
    IFuture<HttpResponse<>> Post(const Batch& batch, const CommonContext::Values& context) const;
    void Finish(const std::shared_ptr<Batch>& batch, int status);

    void SaveAll();
    void CountPruning(const std::vector<std::string>& keys);

    static Engine::Json ToWire(const QueueEntry& entry);
    static QueueEntry ReadFile(const Path& file);
    static void Save(const QueueEntry& entry, const Path& folder);

    const Options options;
    std::atomic<bool> isKeeping;   // until a file can't be written
    Event<>::Token pausing = 0;
    int engineListener = 0;

    mutable std::mutex mutex;      // for all below
    MemoryCache<std::string, QueueEntry> queue;
    Event<const std::vector<std::string>&>::Token pruning = 0;
    Path queueFolder;              // made when something is saved
    std::map<std::string, std::string> queueFiles;   // the names of those that are saved, by key
    std::set<std::shared_ptr<Batch>> batches;        // on their way, or waiting for the next attempt
    int logsPruned = 0;            // how often the queue was too long since the service took a batch
    IFuture<> minTimer, maxTimer;
};

}  // namespace Vantor::CommonSdk
