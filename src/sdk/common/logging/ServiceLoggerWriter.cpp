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
std::string_view RemoveBuildFolder(std::string_view path) {
    const auto sources = path.find("src/");
    return path.substr(sources == path.npos ? path.rfind('/') + 1 : sources);
}

}  // namespace

std::shared_ptr<ServiceLoggerWriter> ServiceLoggerWriter::Create(const Options& options) {
    const std::shared_ptr<ServiceLoggerWriter> writer(new ServiceLoggerWriter(options));
    writer->Start();
    return writer;
}

// Log records wait in a queue until they are sent to the publisher. This prepares the queue, which is still empty. If it gets too
// long, it drops its oldest records.
ServiceLoggerWriter::ServiceLoggerWriter(const Options& options) : options(options), canSave(!options.cacheDir.empty()) {
    queue.limits.maxSize = options.maxQueueSize;
    queue.pruneEvery = options.maxQueueSize / 4;   // only checks its length after this many calls
    pruning = queue.onKeysDeleted.Add([this](auto& keys) { OnQueuePruned(keys); });
    // If the game ends before the records are sent, they are saved in this folder. It is new, so that they don't mix with those of
    // earlier runs. The next start finds them, because it loads all folders in `cacheDir`.
    queueFolder = options.cacheDir / Engine::Random::MakeGuid();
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

// Log records wait in a queue until they are sent to the publisher. If the game ends before that, they are saved in a folder. This
// function runs at the next start. If the records were just being sent when the game ended, it sends them again. Otherwise it puts
// them back into the queue.
void ServiceLoggerWriter::Load(const Path& folder) {
    const auto batch = std::make_shared<Batch>();
    batch->folder = folder;
    batch->entries = ReadFolder(folder);
    const bool wasBeingSent = !batch->entries.empty() && fs::exists(folder / inFlightFile);
    if (wasBeingSent) return Send(batch);

    const bool doesQueueUseFolder = MoveFilesToQueue(*batch);
    for (auto& entry : batch->entries) Enqueue(entry);
    // Delete the folder last. If the game crashes before that, the next start still finds the files that couldn't be moved.
    std::error_code ignored;
    if (!doesQueueUseFolder) fs::remove_all(folder, ignored);
}

// Runs when saved log records return to the queue. Moves their files from the folder of `batch` to the folder of the queue. But if
// only `batch` has files, the queue takes over its folder instead, and the result is true. If the result is false, the caller can
// delete the folder of `batch`.
bool ServiceLoggerWriter::MoveFilesToQueue(const Batch& batch) {
    std::scoped_lock lock(mutex);
    const bool canUseFolder = queueFiles.empty() && !batch.entries.empty();
    if (canUseFolder) queueFolder = batch.folder;
    for (const QueueEntry& entry : batch.entries) {
        const bool isNewMessage = queueFiles.emplace(entry.GetKey(), entry.guid).second;   // equal messages share one file
        const bool mustMoveFile = isNewMessage && !canUseFolder;
        std::error_code ignored;   // a record without a file is still sent, unless the game ends before that
        if (mustMoveFile) fs::rename(batch.folder / entry.guid, queueFolder / entry.guid, ignored);
    }
    return canUseFolder;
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
        .path = NullIfEmpty(RemoveBuildFolder(info.place.path)),
        .line = info.place.line,
    };
    if (info.exception) {
        entry.exception = GetMessage(info.exception);
        entry.stackTrace = NullIfEmpty(GetStack(info.exception));
    }
    Enqueue(entry);
}

// The engine has a log of its own. This function gets each of its records, and sends it to the publisher, like those of the SDKs.
void ServiceLoggerWriter::CaptureEngineLog(const std::string& message, const std::string& stack, LogType type) {
    // The SDKs also write their records to the log of the engine, and begin them with this tag. Write() gets those.
    if (message.starts_with(EngineLoggerWriter::tag)) return;
    static thread_local bool isCapturing = false;
    if (isCapturing) return;   // one of the calls below has caused this message, and sending it could cause another one
    isCapturing = true;
    const struct AtEnd {
        ~AtEnd() { isCapturing = false; }   // also after an early return or an exception
    } atEnd{};

    LogInfo info{GetLevel(type), engineLog.GetCategory(), message};
    info.place = LogPlace("", 0, "");   // unknown
    info.timestamp = TimeFunctions::GetInstance()->GetCurrentTimeMillis();
    const bool isKept = LoggerManager::Filter(info);   // the game can change or drop each record
    if (!isKept) return;
    // The settings say which levels each writer gets. This object is one of the writers.
    const auto writers = LoggerManager::GetWriters(engineLog, info.level, info.place.method);
    const bool isWanted = std::ranges::any_of(writers, [this](auto& writer) { return writer.get() == this; });
    if (!isWanted) return;
    Enqueue({.guid = Engine::Random::MakeGuid(), .level = info.level, .category = std::string(info.category),
             .message = GetTextIfAny(info.message), .logContext = NullIfEmpty(info.logContext.Get()),
             .stackTrace = NullIfEmpty(stack), .epochMs = info.timestamp});
}

// Adds a log record to the queue, which is soon sent to the publisher. If the queue already has a record with the same message,
// only counts how often it was logged.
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

// Log records wait in a queue for a moment, so that they can be sent together. When the time is over, this sends all of them as one
// batch. If an earlier batch hasn't arrived yet, the records stay in the queue.
void ServiceLoggerWriter::SendQueue() {
    const auto batch = std::make_shared<Batch>();
    {
        std::scoped_lock lock(mutex);
        StopTimers();
        batch->entries = queue.GetValues();
        const bool isAnotherOnItsWay = !batches.empty();   // Finish() starts the timers again when it has arrived
        if (isAnotherOnItsWay || batch->entries.empty()) return;
        batch->folder = ClearQueue();
    }
    options.retryBackoff->Reset();
    Send(batch);
}

// `mutex` must be locked.
void ServiceLoggerWriter::StopTimers() {
    for (IFuture<>* timer : {&minTimer, &maxTimer}) {
        if (const auto oldTimer = std::exchange(*timer, {})) oldTimer.Cancel();
    }
}

// Runs when the log records in the queue are going to be sent. Some of them may already be saved in the folder of the queue.
// Empties the queue, returns its folder, and gives it a new one for the next records. `mutex` must be locked.
ServiceLoggerWriter::Path ServiceLoggerWriter::ClearQueue() {
    Path oldFolder = std::exchange(queueFolder, options.cacheDir / Engine::Random::MakeGuid());
    queueFiles.clear();
    queue.onKeysDeleted.Remove(pruning);   // otherwise the records would be reported as lost
    queue.InvalidateAll();
    pruning = queue.onKeysDeleted.Add([this](auto& keys) { OnQueuePruned(keys); });
    return oldFolder;
}

// Sends log records to the publisher. If that fails, sends them again after a pause, until the server has accepted or refused them.
void ServiceLoggerWriter::Send(const std::shared_ptr<Batch>& batch) {
    {
        std::scoped_lock lock(mutex);
        batches.insert(batch);   // newer records wait in the queue until this batch has arrived
    }
    // If the game ends before the batch has arrived, this file tells the next start to send the same batch again.
    const bool isSaved = canSave && fs::exists(batch->folder);
    if (isSaved) TouchFile(batch->folder / inFlightFile);

    // As long as this exists, the records that sending causes aren't logged. Otherwise, each failed attempt would add to the log.
    auto busy = std::make_shared<LoggerManager::Busy>();

    const auto self = shared_from_this();
    const auto getContext = [self] { return self->options.context->GetContextFuture(); };   // facts about the game and the phone
    const auto post = [self, batch](const CommonContext::Values& context) { return self->Post(*batch, context); };
    const auto finish = [self, batch](const HttpResponse<>& response) { self->Finish(batch, response.statusCode); };
    const auto retry = [weak = weak_from_this(), batch](std::exception_ptr error) {
        if (const auto self = weak.lock()) self->SendLater(batch, error);
    };
    // The first future is already done. It is there so that Catch() also gets the exceptions of `getContext`.
    const auto end = ExecutorExtensions::CompletedFuture(*options.executor).Then(getContext).Then(post).Then(finish);
    end.Catch(retry);   // also after a response with an error, because Finish() then throws
    end.Finally([busy = std::move(busy)]() mutable { busy.reset(); });
}

// Sends log records again after a pause, because the last attempt has failed.
void ServiceLoggerWriter::SendLater(const std::shared_ptr<Batch>& batch, const std::exception_ptr& error) {
    log.Error("Error: " + GetMessage(error), "DoSendRequest");
    options.executor->Execute(options.retryBackoff->NextBackOff(), [weak = weak_from_this(), batch] {
        if (const auto self = weak.lock()) self->Send(batch);
    });
}

// Makes one attempt to send log records to the publisher. `context` contains facts about the game and the phone.
IFuture<HttpResponse<>> ServiceLoggerWriter::Post(const Batch& batch, const CommonContext::Values& context) const {
    Json logs = Json::array();
    for (auto& entry : batch.entries) logs.push_back(ToWire(entry));
    {
        std::scoped_lock lock(mutex);
        if (unreportedPrunings > 0) {   // too many records were waiting, so the oldest were dropped; another record reports that
            logs.push_back(ToWire({.visits = unreportedPrunings,   // how often this has happened
                                   .level = LogLevel::Error, .category = "Vantor.ServiceLoggerWriter",
                                   .message = "Cache maximum size exceeded, pruning oldest keys."}));
        }
    }
    const Json body = {{"context", context}, {"logs", logs}};
    const Uri& endpoint = options.endpoint;
    const bool isComplete = endpoint.GetPath().ends_with(servicePath);   // the game can set an address without "/logs/submit"
    return options.httpService->Request({
        .method = HttpRequestMethod::POST,
        .uri = isComplete ? endpoint : endpoint.AddPathPart("logs").AddPathPart("submit"),
        .headers = {{"Accept", "application/json"}, {"Content-Type", "application/json"}},
        .body = body.dump(-1, ' ', false, Json::error_handler_t::replace),   // replaces invalid UTF-8 instead of throwing
        .timeout = options.httpTimeout,
    });
}

// Runs when the server has responded to a batch of log records. If it has accepted the batch, or has refused it for good, the batch
// is deleted. Throws if it must be sent again.
void ServiceLoggerWriter::Finish(const std::shared_ptr<Batch>& batch, int status) {
    const bool isAccepted = status == 200 || status == 201 || status == 204;
    const bool isRefused = status == 400;   // the server can't read the batch, so sending it again is useless
    if (!isAccepted && !isRefused) throw HttpServiceException(fmt::format("HTTP request returned {}!", status));
    if (isRefused) {
        log.Error(fmt::format("Log request was invalid! Dropping the {} records in the request.", batch->entries.size()));
    }
    std::error_code error;
    if (canSave) fs::remove_all(batch->folder, error);
    if (error) canSave = false;   // the drive doesn't work properly, so save no more records until the next start

    std::scoped_lock lock(mutex);
    batches.erase(batch);
    unreportedPrunings = 0;   // Post() has told the server how often records were dropped
    if (queue.GetCount() > 0) StartTimers();   // the records that have arrived in the meantime are sent next
}

// Runs when the player leaves the game, because the phone can end it then. Saves all log records that the publisher hasn't got yet,
// so that the next start can send them.
void ServiceLoggerWriter::SaveAll() {
    if (!canSave) return;
    try {
        std::scoped_lock lock(mutex);
        for (auto& entry : queue.GetValues()) {
            const bool isNew = queueFiles.emplace(entry.GetKey(), entry.guid).second;   // false if it was saved before
            if (isNew) Save(entry, queueFolder);
        }
        for (auto& batch : batches) {   // records that are being sent
            for (auto& entry : batch->entries) Save(entry, batch->folder);
            TouchFile(batch->folder / inFlightFile);   // tells the next start that this batch was being sent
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
    // These two fields are left out if they have no value. The others are null then.
    if (!entry.exception) json.erase("exception");
    if (!entry.stackTrace) json.erase("stackTrace");
    return json;
}

// Reads the saved log records in a folder, which has one file for each. Skips files that can't be read.
std::vector<ServiceLoggerWriter::QueueEntry> ServiceLoggerWriter::ReadFolder(const Path& folder) {
    std::vector<QueueEntry> entries;
    for (auto& file : fs::directory_iterator(folder)) {
        const bool hasRecord = !file.path().filename().string().starts_with('.');   // the others are markers and unfinished files
        if (!hasRecord) continue;
        try {
            entries.push_back(ReadFile(file.path()));
        } catch (...) {
            const auto error = std::current_exception();
            log.Error(error, "Failed loading log entry from storage: " + GetMessage(error), "Load");
        }
    }
    return entries;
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
    // Invalid UTF-8 is replaced, because dump() would otherwise throw.
    Engine::Files::Write(file, ToWire(entry).dump(-1, ' ', false, Json::error_handler_t::replace));
}

}  // namespace Vantor::CommonSdk
