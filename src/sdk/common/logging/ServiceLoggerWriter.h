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

// Sends log records to the log service. Records that are logged shortly after each other are sent together, as one
// batch. Equal records become one entry with a count. Failed batches are sent again until they arrive.
//
// When the app goes into the background, all entries that haven't arrived yet are saved, because the system can kill
// apps in the background. Each batch has a folder, with one file for each entry. If the batch was being sent, the
// folder also has a file ".inflight".
//
// Any thread can call Write(). Everything else runs on the main thread. Never log while `mutex` is locked, because
// Write() locks it, too.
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
        // In milliseconds: records are sent `minLatency` after the newest one, but at most `maxLatency` after the oldest.
        int minLatency = 100, maxLatency = 250;
        int maxQueueSize = 100;
        std::filesystem::path cacheDir;                     // if empty, nothing is saved
        LogLevel minLogLevel = LogLevel::Info;
        bool engineLogging = false;                         // also sends the log of the engine
    };

    static std::shared_ptr<ServiceLoggerWriter> Create(const Options& options);
    ~ServiceLoggerWriter() override;

    std::string GetId() const override { return "Service"; }
    void Write(const LogInfo& info) override;

private:
    using Path = std::filesystem::path;

    struct QueueEntry {   // in the format of the log service
        std::string guid;
        int visits = 1;   // number of equal records; `level` is their highest level, the other fields are those of the first record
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
    bool MoveFilesToQueue(const Batch& batch);
    void CaptureEngineLog(const std::string& message, const std::string& stack, Engine::LogType type);

    void Enqueue(const QueueEntry& entry);
    void StartTimers();
    void StopTimers();
    void SendQueue();
    Path ClearQueue();

    void Send(const std::shared_ptr<Batch>& batch);
    void SendLater(const std::shared_ptr<Batch>& batch, const std::exception_ptr& error);
    IFuture<HttpResponse<>> Post(const Batch& batch, const CommonContext::Values& context) const;
    void Finish(const std::shared_ptr<Batch>& batch, int status);

    void SaveAll();
    void OnQueuePruned(const std::vector<std::string>& keys);

    static Engine::Json ToWire(const QueueEntry& entry);
    static std::vector<QueueEntry> ReadFolder(const Path& folder);
    static QueueEntry ReadFile(const Path& file);
    static void Save(const QueueEntry& entry, const Path& folder);

    const Options options;
    std::atomic<bool> canSave;     // false without `cacheDir`, and after an error with a file
    Event<>::Token pausing = 0;
    int engineListener = 0;

    mutable std::mutex mutex;      // guards all members below
    MemoryCache<std::string, QueueEntry> queue;
    Event<const std::vector<std::string>&>::Token pruning = 0;
    Path queueFolder;              // created when the first entry is saved
    std::map<std::string, std::string> queueFiles;   // names of the saved files, by the keys of their entries
    std::set<std::shared_ptr<Batch>> batches;        // batches that are being sent, or wait for the next attempt
    int unreportedPrunings = 0;    // how often the queue was pruned since the last batch arrived
    IFuture<> minTimer, maxTimer;
};

}  // namespace Vantor::CommonSdk
