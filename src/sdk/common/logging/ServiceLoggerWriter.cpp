#include "sdk/common/logging/ServiceLoggerWriter.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/extensions/Paths.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/logging/LogWriters.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

using Engine::Json;
using Engine::LogType;

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Logging.ServiceLoggerWriter");
const Logger& engineLog = LoggerManager::GetLogger("Engine");   // its levels decide which records of the engine are sent

constexpr const char* inFlightFile = ".inflight";
constexpr const char* servicePath = "/logs/submit";

// Converts the level of a record in the engine's log.
LogLevel GetLevel(LogType type) {
    switch (type) {
        case LogType::Error:
        case LogType::Assert:
        case LogType::Exception: return LogLevel::Error;
        case LogType::Warning: return LogLevel::Warn;
        case LogType::Log: return LogLevel::Info;
    }
    return LogLevel::None;
}

std::optional<std::string> GetTextIfAny(const LogText& text) { return text ? std::optional(text.Get()) : std::nullopt; }
std::optional<std::string> NullIfEmpty(std::string_view text) {
    return text.empty() ? std::nullopt : std::optional(std::string(text));
}

// Removes everything before "src/", so that the folders of the build machine stay private.
std::string_view CutToSources(std::string_view path) {
    const auto sources = path.find("src/");
    return path.substr(sources == path.npos ? path.rfind('/') + 1 : sources);
}

}  // namespace

std::shared_ptr<ServiceLoggerWriter> ServiceLoggerWriter::Create(const Options& options) {
    const std::shared_ptr<ServiceLoggerWriter> writer(new ServiceLoggerWriter(options));
    writer->Start();
    return writer;
}

// Prepares an empty queue for log records. If it gets too long, it drops its oldest records.
ServiceLoggerWriter::ServiceLoggerWriter(const Options& options) : options(options), canSave(!options.cacheDir.empty()) {
    queue.limits.maxSize = options.maxQueueSize;
    queue.pruneEvery = options.maxQueueSize / 4;   // only checks the size after this many calls
    pruning = queue.onKeysDeleted.Add([this](auto& keys) { OnQueuePruned(keys); });
    queueFolder = options.cacheDir / Engine::Random::MakeGuid();   // at the next start, Start() loads all folders in `cacheDir`
}

ServiceLoggerWriter::~ServiceLoggerWriter() {
    options.appBehavior->onPause.Remove(pausing);
    Engine::Log::RemoveListener(engineListener);
    for (auto& timer : {minTimer, maxTimer}) {
        if (timer) timer.Cancel();
    }
}

// Loads the log records that earlier runs of the game have saved, but not sent. From now on, records are saved when the player
// leaves the game.
void ServiceLoggerWriter::Start() {
    const std::weak_ptr weak = weak_from_this();
    pausing = options.appBehavior->onPause.Add([weak] {
        if (const auto self = weak.lock()) self->SaveAll();
    });
    std::error_code error;
    std::vector<Path> folders;   // list them first, because Load() can delete folders
    for (auto& folder : fs::directory_iterator(options.cacheDir, error)) {
        if (folder.is_directory()) folders.push_back(folder.path());
    }
    for (auto& folder : folders) Load(folder);
    if (!options.engineLogging) return;
    engineListener = Engine::Log::AddListener([weak](const std::string& message, const std::string& stack, LogType type) {
        if (const auto self = weak.lock()) self->CaptureEngineLog(message, stack, type);
    });
}

// Loads the log records that an earlier run of the game has saved in a folder, one per file. If they were just being sent at that
// time, sends them again. Otherwise they return to the queue.
void ServiceLoggerWriter::Load(const Path& folder) {
    const auto batch = std::make_shared<Batch>();
    batch->folder = folder;
    for (auto& file : fs::directory_iterator(folder)) {
        if (file.path().filename().string().starts_with('.')) continue;
        try {
            batch->entries.push_back(ReadFile(file.path()));
        } catch (...) {
            const auto error = std::current_exception();
            log.Error(error, "Failed loading log entry from storage: " + GetMessage(error));
        }
    }
    const bool wasBeingSent = !batch->entries.empty() && fs::exists(folder / inFlightFile);
    if (wasBeingSent) return Send(batch);

    const bool doesQueueKeepFolder = TakeOverFiles(*batch);
    for (auto& entry : batch->entries) Enqueue(entry);
    std::error_code error;
    if (!doesQueueKeepFolder) fs::remove_all(folder, error);
}

// Log records wait in a queue until they are sent to a server. The files of all saved records must be in the folder of the queue.
// `saved` has the records from an earlier run of the game, which return to the queue now. If the queue has no files yet, it takes
// over the folder of `saved`, and the result is true. Otherwise moves the files, and the caller can delete the folder of `saved`.
bool ServiceLoggerWriter::TakeOverFiles(const Batch& saved) {
    std::scoped_lock lock(mutex);
    const bool takesOverFolder = queueFiles.empty() && !saved.entries.empty();
    if (takesOverFolder) queueFolder = saved.folder;
    for (const QueueEntry& entry : saved.entries) {
        const bool isNewMessage = queueFiles.emplace(entry.GetKey(), entry.guid).second;   // equal messages share one file
        const bool mustMoveFile = isNewMessage && !takesOverFolder;
        std::error_code ignored;   // a record without a file is still sent, unless the game ends before that
        if (mustMoveFile) fs::rename(saved.folder / entry.guid, queueFolder / entry.guid, ignored);
    }
    return takesOverFolder;
}

// Adds a log record to the queue that is sent to the log service. Copies its texts, because `info` only refers to them.
void ServiceLoggerWriter::Write(const LogInfo& info) {
    QueueEntry entry{
        .guid = info.id,
        .level = info.level,
        .category = std::string(info.category),
        .message = GetTextIfAny(info.message),
        .logContext = NullIfEmpty(info.logContext.Get()),
        .epochMs = info.timestamp,
        .method = NullIfEmpty(info.place.method),
        .path = NullIfEmpty(CutToSources(info.place.path)),
        .line = info.place.line,
    };
    if (info.exception) {
        entry.exception = GetMessage(info.exception);
        entry.stackTrace = NullIfEmpty(GetStack(info.exception));
    }
    Enqueue(entry);
}

// Receives everything that is written to the engine's log, and sends it to the log service, too. The SDKs also write their own
// records to the engine's log, with a tag. These are ignored here, because Write() has already received them.
void ServiceLoggerWriter::CaptureEngineLog(const std::string& message, const std::string& stack, LogType type) {
    static thread_local bool isCapturing = false;   // prevents recursion, because this function calls others that can log
    if (isCapturing || message.starts_with(EngineLoggerWriter::tag)) return;
    isCapturing = true;
    const struct AtEnd {
        ~AtEnd() { isCapturing = false; }   // also runs if the log filter throws
    } atEnd{};
    LogInfo info{GetLevel(type), engineLog.GetCategory(), message};
    info.place = LogPlace("", 0, "");   // unknown
    info.timestamp = TimeFunctions::GetInstance()->GetCurrentTimeMillis();
    const bool isAllowed = LoggerManager::Filter(info);   // can also change the record, for example its context
    if (isAllowed) {
        const auto writers = LoggerManager::GetWriters(engineLog, info.level, info.place.method);
        // The log levels in the settings decide which writers get a record. This object is one of the writers.
        const bool isWanted = std::ranges::any_of(writers, [this](auto& writer) { return writer.get() == this; });
        if (isWanted) {
            Enqueue({.guid = Engine::Random::MakeGuid(), .level = info.level, .category = std::string(info.category),
                     .message = GetTextIfAny(info.message), .logContext = NullIfEmpty(info.logContext.Get()),
                     .stackTrace = NullIfEmpty(stack), .epochMs = info.timestamp});
        }
    }
}

// Adds a log record to the queue. If the same message is already there, only counts how often it was logged.
void ServiceLoggerWriter::Enqueue(const QueueEntry& entry) {
    if (entry.level < options.minLogLevel) return;
    std::scoped_lock lock(mutex);
    const std::string key = entry.GetKey();   // records with the same message have the same key
    const std::optional<QueueEntry> earlierEntry = queue.Get(key);
    QueueEntry queuedEntry = earlierEntry ? *earlierEntry : entry;
    const bool isRepeated = earlierEntry && earlierEntry->guid != entry.guid;   // the same record doesn't count twice
    if (isRepeated) {
        queuedEntry.visits += entry.visits;
        queuedEntry.level = std::max(queuedEntry.level, entry.level);
    }
    queue.Put(key, queuedEntry);
    StartTimers();
}

// Sends the queue soon after the newest log record, but at the latest some time after the oldest one. `mutex` must be locked.
void ServiceLoggerWriter::StartTimers() {
    if (!batches.empty()) return;   // Finish() starts the timers when the batches have arrived
    const auto send = [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->SendQueue();
    };
    if (minTimer) minTimer.Cancel();
    minTimer = options.executor->Execute(options.minLatency, send);
    if (!maxTimer) maxTimer = options.executor->Execute(options.maxLatency, send);
}

// Sends all log records in the queue as one batch, unless an earlier batch hasn't arrived yet.
void ServiceLoggerWriter::SendQueue() {
    const auto batch = std::make_shared<Batch>();
    {
        std::scoped_lock lock(mutex);
        for (IFuture<>* timer : {&minTimer, &maxTimer}) {
            if (const auto oldTimer = std::exchange(*timer, {})) oldTimer.Cancel();
        }
        batch->entries = queue.GetValues();
        if (!batches.empty() || batch->entries.empty()) return;   // Finish() starts the timers again when all batches have arrived
        // Some records may already be saved in `queueFolder`. It now belongs to the batch, and the queue gets a new folder.
        batch->folder = std::exchange(queueFolder, options.cacheDir / Engine::Random::MakeGuid());
        queueFiles.clear();
        queue.onKeysDeleted.Remove(pruning);   // InvalidateAll() must not count as pruning
        queue.InvalidateAll();
        pruning = queue.onKeysDeleted.Add([this](auto& keys) { OnQueuePruned(keys); });
    }
    options.retryBackoff->Reset();
    Send(batch);
}

// Sends a batch of log records to the log service. If that fails, sends it again after a pause, until the service has accepted or
// refused it.
void ServiceLoggerWriter::Send(const std::shared_ptr<Batch>& batch) {
    {
        std::scoped_lock lock(mutex);
        batches.insert(batch);
    }
    // If the game ends before the batch has arrived, this file tells Load() to send the same batch again.
    const bool isSaved = canSave && fs::exists(batch->folder);
    if (isSaved) TouchFile(batch->folder / inFlightFile);

    // As long as this exists, log records of this SDK are dropped, also the error below. Otherwise, each failed attempt to send the
    // log would add to it.
    auto busy = std::make_shared<LoggerManager::Busy>();
    const auto self = shared_from_this();
    // Finish() throws if the service has reported an error, and the batch must be sent again. The first future is already
    // completed. It is only there so that Catch() also gets the exceptions of GetContextFuture().
    const auto end = ExecutorExtensions::CompletedFuture(*options.executor)
                         .Then([self] { return self->options.context->GetContextFuture(); })
                         .Then([self, batch](const CommonContext::Values& context) { return self->Post(*batch, context); })
                         .Then([self, batch](const HttpResponse<>& response) { self->Finish(batch, response.statusCode); });
    end.Catch([weak = weak_from_this(), batch](std::exception_ptr error) {
        const auto self = weak.lock();
        if (!self) return;
        log.Error("Error: " + GetMessage(error), "DoSendRequest");
        self->options.executor->Execute(self->options.retryBackoff->NextBackOff(), [weak, batch] {
            if (const auto self = weak.lock()) self->Send(batch);
        });
    });
    end.Finally([busy = std::move(busy)]() mutable { busy.reset(); });
}

// Sends one request with the log records of a batch. `context` contains facts about the game and the phone. If the queue was too
// long and has dropped records since the last batch arrived, another record reports that.
IFuture<HttpResponse<>> ServiceLoggerWriter::Post(const Batch& batch, const CommonContext::Values& context) const {
    Json logs = Json::array();
    for (auto& entry : batch.entries) logs.push_back(ToWire(entry));
    {
        std::scoped_lock lock(mutex);
        if (unreportedPrunings > 0) {
            logs.push_back(ToWire({.visits = unreportedPrunings,   // in all records, `visits` tells how often the same has happened
                                   .level = LogLevel::Error, .category = "Vantor.ServiceLoggerWriter",
                                   .message = "Cache maximum size exceeded, pruning oldest keys."}));
        }
    }
    const Json body = {{"context", context}, {"logs", logs}};
    const Uri& endpoint = options.endpoint;
    const bool hasServicePath = endpoint.GetPath().ends_with(servicePath);   // otherwise "/logs/submit" is added
    return options.httpService->Request({
        .method = HttpRequestMethod::POST,
        .uri = hasServicePath ? endpoint : endpoint.AddPathPart("logs").AddPathPart("submit"),
        .headers = {{"Accept", "application/json"}, {"Content-Type", "application/json"}},
        .body = body.dump(-1, ' ', false, Json::error_handler_t::replace),
        .timeout = options.httpTimeout,
    });
}

// Handles the response of the log service. Deletes the batch if the service has accepted it, or will never accept it. Throws if it
// must be sent again.
void ServiceLoggerWriter::Finish(const std::shared_ptr<Batch>& batch, int status) {
    if (status == 400) {
        log.Error(fmt::format("Log request was invalid! Dropping the {} records in the request.", batch->entries.size()));
    } else if (status != 200 && status != 201 && status != 204) {
        throw HttpServiceException(fmt::format("HTTP request returned {}!", status));
    }
    std::error_code error;
    if (canSave) fs::remove_all(batch->folder, error);
    if (error) canSave = false;   // after an error with a file, nothing is saved any more

    std::scoped_lock lock(mutex);
    batches.erase(batch);
    unreportedPrunings = 0;   // Post() has reported them with this batch
    if (queue.GetCount() > 0) StartTimers();
}

// Saves all log records that haven't arrived yet. Runs when the player leaves the game, because the phone can end it then.
void ServiceLoggerWriter::SaveAll() {
    if (!canSave) return;
    try {
        std::scoped_lock lock(mutex);
        for (auto& entry : queue.GetValues()) {
            if (queueFiles.emplace(entry.GetKey(), entry.guid).second) Save(entry, queueFolder);   // otherwise it is already saved
        }
        for (auto& batch : batches) {
            for (auto& entry : batch->entries) Save(entry, batch->folder);
            TouchFile(batch->folder / inFlightFile);   // tells Load() that this batch was being sent
        }
    } catch (...) {
        canSave = false;
        const auto error = std::current_exception();
        log.Error(error, "Could not write cache entry " + GetMessage(error));
    }
}

// Runs when the queue was too long and has dropped its oldest log records. Deletes their files. `mutex` is locked, because that is
// necessary for all calls of `queue`.
void ServiceLoggerWriter::OnQueuePruned(const std::vector<std::string>& keys) {
    ++unreportedPrunings;   // Post() tells the log service how often this has happened
    for (auto& key : keys) {
        const auto file = queueFiles.extract(key);
        std::error_code error;
        if (file) fs::remove(queueFolder / file.mapped(), error);
    }
}

// Converts a log record to the JSON format of the log service.
Json ServiceLoggerWriter::ToWire(const QueueEntry& entry) {
    Json json = Engine::ToJson(entry);
    if (entry.guid.empty()) json["guid"] = nullptr;   // only for the record with which Post() reports lost records
    if (!entry.exception) json.erase("exception");
    if (!entry.stackTrace) json.erase("stackTrace");
    return json;
}

// Reads a saved entry. Its GUID is used as a file name later, so it must be valid and match the name of this file.
ServiceLoggerWriter::QueueEntry ServiceLoggerWriter::ReadFile(const Path& file) {
    const auto entry = Engine::FromJson<QueueEntry>(Json::parse(Engine::Files::Read(file).value()));
    if (!IsGuid(entry.guid) || entry.guid != file.filename()) throw Engine::JsonError("invalid GUID: " + entry.guid);
    return entry;
}

// Saves a log record in a file of its own, unless that already exists.
void ServiceLoggerWriter::Save(const QueueEntry& entry, const Path& folder) {
    const Path file = folder / entry.guid;
    if (fs::exists(file)) return;
    fs::create_directories(folder);
    Engine::Files::Write(file, ToWire(entry).dump(-1, ' ', false, Json::error_handler_t::replace));
}

}  // namespace Vantor::CommonSdk
