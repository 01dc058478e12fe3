#include "sdk/analytics/store/MessageBoxPersistence.h"

#include <algorithm>

#include "engine/platform/Files.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::AnalyticsSdk {
namespace {

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.AnalyticsSdk.Store.MessageBoxPersistence");

void LogBox(const char* what, const AvroMessageBox& box, std::uint64_t total) {
    log.Trace([&] {
        return fmt::format("{} MessageBox {} of size {} bytes. Total persisted {} bytes.", what, box.id,
                           box.avroBytes->size(), total);
    });
}

// Makes a file the latest. False if there is none.
bool Touch(const fs::path& file) {
    std::error_code error;
    fs::last_write_time(file, fs::file_time_type::clock::now(), error);
    return !error;
}

}  // namespace

MessageBoxPersistence::MessageBoxPersistence(const fs::path& folder, std::uint64_t maxStorageBytes)
    : folder(folder / "boxes"), maxStorageBytes(maxStorageBytes) {}

std::deque<std::string> MessageBoxPersistence::Start() {
    const bool isMade = Try("An error occurred creating directory ", folder, [&] { fs::create_directories(folder); });
    if (!isMade) return {};
    struct File {
        fs::file_time_type time;
        std::string id;
    };
    std::vector<File> files;
    Try("There was a problem retrieving list of MessageBox id from storage ", folder, [&] {
        for (auto& entry : fs::directory_iterator(folder)) {
            const std::string name = entry.path().filename();
            const std::uint64_t size = CommonSdk::IsGuid(name) && entry.is_regular_file() ? entry.file_size() : 0;
            if (size == 0) {   // a draft that was never finished
                std::error_code error;
                fs::remove_all(entry, error);
                continue;
            }
            files.push_back({entry.last_write_time(), name});
            storageBytesUsed += size;
        }
    });
    std::ranges::sort(files, {}, &File::time);
    std::deque<std::string> ids;
    for (File& file : files) ids.push_back(std::move(file.id));
    return ids;
}

bool MessageBoxPersistence::Store(AvroMessageBox& box) {
    if (!isEnabled) return false;
    const fs::path file = folder / box.id;
    if (box.isPersisted && Touch(file)) {
        LogBox("Repersisting", box, storageBytesUsed);
        return true;
    }
    if (std::exchange(box.isPersisted, false)) {   // somebody has deleted the file
        SetStorageBytesUsed(storageBytesUsed - std::min<std::uint64_t>(storageBytesUsed, box.avroBytes->size()));
    }
    if (storageBytesUsed >= maxStorageBytes) {
        if (std::exchange(isStorageFull, true)) return false;
        LogBox("Storage full, not persisting", box, storageBytesUsed);
        onPersistenceFull(true);
        return false;
    }
    return Try("There was a problem persisting MessageBox file ", file, [&] {
        Engine::Files::Write(file, *box.avroBytes);
        Touch(file);   // more exact than what the system notes
        box.isPersisted = true;
        storageBytesUsed += box.avroBytes->size();
        LogBox("Persisting", box, storageBytesUsed);
    });
}

std::shared_ptr<AvroMessageBox> MessageBoxPersistence::Retrieve(const std::string& id) {
    if (!isEnabled) return nullptr;
    const fs::path file = folder / id;
    std::optional<std::string> bytes;
    const bool isRead = Try("There was a problem reading MessageBox file ", file, [&] { bytes = Engine::Files::Read(file); });
    if (!isRead) {   // or it would end each later run, too
        std::error_code error;
        fs::remove(file, error);
    }
    if (!bytes) return nullptr;
    return std::make_shared<AvroMessageBox>(AvroMessageBox{
        .id = id, .avroBytes = std::make_shared<const std::string>(std::move(*bytes)), .isPersisted = true});
}

void MessageBoxPersistence::Delete(AvroMessageBox& box) {
    if (!std::exchange(box.isPersisted, false)) return;
    const fs::path file = folder / box.id;
    Try("An error occurred deleteing MessageBox file ", file, [&] { fs::remove(file); });
    SetStorageBytesUsed(storageBytesUsed - std::min<std::uint64_t>(storageBytesUsed, box.avroBytes->size()));
    LogBox("Depersisting", box, storageBytesUsed);
}

void MessageBoxPersistence::Clear() {
    Try("An error occurred clearing the MessageBox directory ", folder, [&] {
        fs::remove_all(folder);
        fs::create_directories(folder);
    });
    SetStorageBytesUsed(0);
}

template <class F>
bool MessageBoxPersistence::Try(const std::string& mistake, const fs::path& path, const F& work) {
    try {
        work();
        return true;
    } catch (...) {
        isEnabled = false;
        const auto error = std::current_exception();
        log.Error(error, mistake + path.string());
        onPersistenceError(error, mistake + path.string());
        return false;
    }
}

void MessageBoxPersistence::SetStorageBytesUsed(std::uint64_t bytes) {
    storageBytesUsed = bytes;
    if (storageBytesUsed < maxStorageBytes && std::exchange(isStorageFull, false)) onPersistenceFull(false);
}

}  // namespace Vantor::AnalyticsSdk
