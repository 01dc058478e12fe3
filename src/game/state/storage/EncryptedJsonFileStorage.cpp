#include "game/state/storage/EncryptedJsonFileStorage.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>

#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Worker.h"
#include "engine/platform/Files.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/CompressionWrapper.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "sdk/common/extensions/Bytes.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsProgressCheckpointData;
using CheckpointAction = AnalyticsProgressCheckpointData::Actions;
using Engine::Files;
using Engine::Json;
using Extension::JsonExtension;
using Vantor::CommonSdk::IsGuid;

namespace {

namespace fs = std::filesystem;

fs::path GetFilePath() { return Files::GetDataFolder() / "data.json"; }
fs::path GetFormer(fs::path path) { return path.replace_filename("data.former.json"); }

// Check `guid` with IsGuid() before. The backend can send any text as the GUID of a checkpoint, even a path to another folder.
std::string GetCheckpointName(const std::string& guid) { return "data_" + guid + ".json"; }

// The format is {"Content": encrypted {"gzip": compressed state}}.
std::string Encode(const Json& state) {
    const std::string wrapper = CompressionWrapper::Wrap(state).dump();
    return Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(wrapper))}}.dump();
}

Json Decode(const std::string& file) {
    return CompressionWrapper::Unwrap(JsonExtension::GetDecryptedJson(file));
}

// Returns false and logs the error if the operation throws.
template <class Operation>
bool Attempt(const Operation& operation) {
    try {
        operation();
        return true;
    } catch (...) {
        Logger::Log(Logger::LogCode::EncryptedJsonException, Engine::DescribeError(std::current_exception()),
                    Engine::CurrentStackTrace());
        return false;
    }
}

class Saver {
public:
    struct Snapshot {
        Json state;
        std::function<void()> onWritten;   // called on the background thread; can be empty
    };

    // Writes the snapshot on a background thread. If this function is called again before the thread starts to write, only the
    // newer snapshot is written.
    void Save(Snapshot snapshot) {
        {
            std::scoped_lock lock(mutex);
            unwritten = std::move(snapshot);
        }
        worker.Run([this, path = GetFilePath()] {
            const std::optional<Snapshot> newest = TakeUnwritten();
            if (!newest) return;   // an earlier call has already written it
            hasFailed = !Attempt([&] { Replace(path, Encode(newest->state)); });
            if (!hasFailed && newest->onWritten) newest->onWritten();
        });
    }
    void Wait() { worker.Wait(); }
    bool HasFailed() const { return hasFailed; }

private:
    // If the program is killed between rename() and Commit(), only the previous file exists. Load() then uses that file.
    static void Replace(const fs::path& path, const std::string& bytes) {
        std::error_code ignored;
        fs::rename(path, GetFormer(path), ignored);
        Files::Commit(path, bytes);
    }

    std::optional<Snapshot> TakeUnwritten() {
        std::scoped_lock lock(mutex);
        return std::exchange(unwritten, std::nullopt);
    }

    std::mutex mutex;
    std::optional<Snapshot> unwritten;   // the newest one
    std::atomic<bool> hasFailed = false;
    Engine::Worker worker;   // declared last, because its thread uses the other members until it is destroyed
};

Saver& GetSaver() {
    static Saver saver;
    return saver;
}

enum class LoadResult { NoFile, Loaded, Damaged };

// Loads the saved game from a file into `trees`. Changes nothing if the file is missing or damaged.
LoadResult LoadFile(const EncryptedJsonFileStorage::Trees& trees, const fs::path& path) {
    LoadResult result = LoadResult::Damaged;   // if anything throws
    Attempt([&] {
        const auto file = Files::Read(path);
        if (file) {
            const Json state = Decode(*file);
            if (!state.is_object()) throw Engine::JsonError("the saved game isn't an object: " + std::string(state.type_name()));
            for (Setting<>* tree : trees) tree->SetFromJsonDataLocally(state);
        }
        result = file ? LoadResult::Loaded : LoadResult::NoFile;
    });
    return result;
}

// A checkpoint is a copy of the saved game, with which the player can go back to an earlier state. Reports to the log and to
// analytics that a checkpoint was created or loaded.
void ReportCheckpoint(const std::string& guid, CheckpointAction action) {
    const bool isNew = action == CheckpointAction::Create;
    Engine::Log::Info("{} checkpoint with GUID {}", isNew ? "Created" : "Loaded", guid);
    if (DataFramework::IsNull()) return;
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    const auto record = AnalyticsProgressCheckpointData().SetAction(action).SetCheckpointGUID(guid);
    if (isNew) {
        analytics->FireCheckpointCreated(record);
    } else {
        analytics->FireCheckpointLoaded(record);
    }
}

}  // namespace

void EncryptedJsonFileStorage::Save(const Trees& trees, std::function<void()> written) {
    GetSaver().Save({.state = Setting<>::MergeSettingsToJsonDataLocally(trees), .onWritten = std::move(written)});
}

void EncryptedJsonFileStorage::Wait() { GetSaver().Wait(); }
bool EncryptedJsonFileStorage::HasFailed() { return GetSaver().HasFailed(); }

// Loads the player's saved game. If its file is missing or damaged, loads the previous one. Renames damaged files, so that they
// aren't overwritten.
bool EncryptedJsonFileStorage::Load(const Trees& trees) {
    Wait();
    for (const fs::path& path : {GetFilePath(), GetFormer(GetFilePath())}) {
        const LoadResult result = LoadFile(trees, path);
        if (result == LoadResult::Loaded) return true;
        if (result == LoadResult::NoFile) continue;
        Attempt([&] {
            const fs::path newPath = Files::SetAside(path);
            Engine::Log::Error("The saved game can't be read. It was set aside as {}", newPath.string());
        });
    }
    return false;
}

void EncryptedJsonFileStorage::Clear() {
    Wait();
    fs::remove(GetFilePath());
    fs::remove(GetFormer(GetFilePath()));
}

// Saves a copy of the player's state under a GUID. LoadCheckpoint() can restore it.
bool EncryptedJsonFileStorage::CreateCheckpoint(const Trees& trees, const std::string& guid) {
    if (!IsGuid(guid)) return false;
    const Json snapshot = Setting<>::MergeSettingsToJsonDataLocally(trees);
    const fs::path path = Files::GetDataFolder() / GetCheckpointName(guid);
    if (!Attempt([&] { Files::Commit(path, Encode(snapshot)); })) return false;
    ReportCheckpoint(guid, CheckpointAction::Create);
    return true;
}

// A checkpoint is a copy of the player's saved game in a file of its own. Loads the checkpoint with this `guid` into `trees`, which
// contain the player's progress, goods and settings. Returns false and changes nothing if the file is missing or damaged.
bool EncryptedJsonFileStorage::LoadCheckpoint(const Trees& trees, const std::string& guid) {
    if (!IsGuid(guid)) return false;   // the GUID becomes part of a path, so it must not contain anything else
    const fs::path path = Files::GetDataFolder() / GetCheckpointName(guid);
    if (LoadFile(trees, path) != LoadResult::Loaded) return false;
    ReportCheckpoint(guid, CheckpointAction::Load);
    return true;
}

void EncryptedJsonFileStorage::DeleteCheckpoint(const std::string& guid) {
    if (IsGuid(guid)) fs::remove(Files::GetDataFolder() / GetCheckpointName(guid));
}

// Finds the files of all checkpoints, which are copies of the saved game. Their names contain a GUID.
std::vector<EncryptedJsonFileStorage::CheckpointInfo> EncryptedJsonFileStorage::GetAllCheckpoints() {
    constexpr std::size_t prefixLength = std::string_view("data_").size(), guidLength = 36;
    std::vector<CheckpointInfo> checkpoints;
    for (const auto& file : fs::directory_iterator(Files::GetDataFolder())) {
        const std::string name = file.path().filename();
        const std::string guid = name.substr(std::min(name.size(), prefixLength), guidLength);
        if (!IsGuid(guid) || name != GetCheckpointName(guid)) continue;
        // Checkpoints never change, so the last write time is the creation time.
        const auto time = std::chrono::file_clock::to_sys(file.last_write_time());
        checkpoints.push_back({guid, std::chrono::time_point_cast<Engine::UtcTime::duration>(time)});
    }
    std::ranges::sort(checkpoints, {}, &CheckpointInfo::creationTime);
    return checkpoints;
}

}  // namespace Corvex
