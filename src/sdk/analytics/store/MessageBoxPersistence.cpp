#include "sdk/analytics/store/MessageBoxPersistence.h"

#include <algorithm>

#include "engine/platform/Files.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::AnalyticsSdk {
namespace {

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.AnalyticsSdk.Store.MessageBoxPersistence");

// A message box is a file with several analytics events, which are sent together. `total` is the size of all files.
void LogBox(const char* what, const AvroMessageBox& box, std::uint64_t total) {
    log.Trace([&] {
        return fmt::format("{} MessageBox {} of size {} bytes. Total persisted {} bytes.", what, box.id,
                           box.avroBytes->size(), total);
    });
}

struct File {
    std::string name;
    fs::file_time_type time;   // of the last change
    std::uint64_t size;        // 0 if it isn't a regular file
};

std::vector<File> ListFiles(const fs::path& folder) {
    std::vector<File> files;
    for (auto& file : fs::directory_iterator(folder)) {
        files.push_back({file.path().filename(), file.last_write_time(), file.is_regular_file() ? file.file_size() : 0});
    }
    return files;
}

// Each file in this folder should contain a packet of analytics events (a "message box"). Deletes everything else, such as files
// that were only partly written, and removes it from the list.
void DeleteOtherFiles(const fs::path& folder, std::vector<File>& files) {
    std::erase_if(files, [&](const File& file) {
        const bool isMessageBox = CommonSdk::IsGuid(file.name) && file.size > 0;
        if (isMessageBox) return false;
        std::error_code ignored;
        fs::remove_all(folder / file.name, ignored);
        return true;
    });
}

// Sets the modification time of a file to now. Returns false if the file doesn't exist.
bool Touch(const fs::path& file) {
    std::error_code error;
    fs::last_write_time(file, fs::file_time_type::clock::now(), error);
    return !error;
}

}  // namespace

MessageBoxPersistence::MessageBoxPersistence(const fs::path& folder, std::uint64_t maxStorageBytes)
    : folder(folder / "boxes"), maxStorageBytes(maxStorageBytes) {}

// Analytics events are sent in packets, the "message boxes". Each is saved in a file until it is sent. Returns the names of these
// files, oldest first. They contain the boxes that earlier runs of the game couldn't send.
std::deque<std::string> MessageBoxPersistence::Start() {
    const bool hasFolder = Try("An error occurred creating directory ", folder, [&] { fs::create_directories(folder); });
    if (!hasFolder) return {};
    std::vector<File> files;
    Try("There was a problem retrieving list of MessageBox id from storage ", folder, [&] {
        files = ListFiles(folder);
        DeleteOtherFiles(folder, files);
    });
    std::ranges::sort(files, {}, &File::time);
    std::deque<std::string> ids;
    for (File& file : files) {
        storageBytesUsed += file.size;
        ids.push_back(std::move(file.name));
    }
    return ids;
}

// Saves a packet of analytics events (a "message box") in a file, so that the events survive the end of the game. Returns false if
// that isn't possible.
bool MessageBoxPersistence::Store(AvroMessageBox& box) {
    if (!isEnabled) return false;   // after a disk error, nothing is saved until the next start
    // A box that couldn't be sent is stored again, and only moves to the end of the queue.
    const bool isAlreadySaved = box.isPersisted && MoveToEnd(box);
    if (isAlreadySaved) return true;
    if (storageBytesUsed >= maxStorageBytes) {
        if (!isStorageFull) {   // only report this once
            isStorageFull = true;
            LogBox("Storage full, not persisting", box, storageBytesUsed);
            onPersistenceFull(true);
        }
        return false;
    }
    const fs::path file = folder / box.id;
    return Try("There was a problem persisting MessageBox file ", file, [&] {
        Engine::Files::Write(file, *box.avroBytes);
        Touch(file);   // the boxes are sent in the order of these times, and writing alone sets a less exact time
        box.isPersisted = true;
        storageBytesUsed += box.avroBytes->size();
        LogBox("Persisting", box, storageBytesUsed);
    });
}

// Called if a saved packet of analytics events couldn't be sent. The game sends the packets in the order in which their files were
// changed. So this lets the packet wait for all others. Returns false if its file doesn't exist any more.
bool MessageBoxPersistence::MoveToEnd(AvroMessageBox& box) {
    const bool isFileThere = Touch(folder / box.id);   // sets the time of the last change to now
    if (isFileThere) {
        LogBox("Repersisting", box, storageBytesUsed);
    } else {
        box.isPersisted = false;
        FreeStorage(box.avroBytes->size());
    }
    return isFileThere;
}

// Reads a message box from its file. Returns null if the file doesn't exist or can't be read.
std::shared_ptr<AvroMessageBox> MessageBoxPersistence::Retrieve(const std::string& id) {
    if (!isEnabled) return nullptr;
    const fs::path file = folder / id;
    std::optional<std::string> bytes;
    const bool isRead = Try("There was a problem reading MessageBox file ", file, [&] { bytes = Engine::Files::Read(file); });
    if (!isRead) {   // delete the file, or it would cause the same error at each start
        std::error_code error;
        fs::remove(file, error);
    }
    if (!bytes) return nullptr;
    return std::make_shared<AvroMessageBox>(AvroMessageBox{
        .id = id, .avroBytes = std::make_shared<const std::string>(std::move(*bytes)), .isPersisted = true});
}

// Deletes the file of a message box, which is a packet of analytics events that needn't be sent any more.
void MessageBoxPersistence::Delete(AvroMessageBox& box) {
    if (!box.isPersisted) return;
    box.isPersisted = false;
    const fs::path file = folder / box.id;
    Try("An error occurred deleteing MessageBox file ", file, [&] { fs::remove(file); });
    FreeStorage(box.avroBytes->size());   // after an error, the disk isn't used any more, and the total doesn't matter
    LogBox("Depersisting", box, storageBytesUsed);
}

// Deletes all message boxes, including those that were never sent.
void MessageBoxPersistence::Clear() {
    Try("An error occurred clearing the MessageBox directory ", folder, [&] {
        fs::remove_all(folder);
        fs::create_directories(folder);
    });
    FreeStorage(storageBytesUsed);
}

// Runs `work`, which reads or writes files with analytics events. Returns false if it throws an error. After the first error, this
// class doesn't use the disk again until the next start of the game: other functions check `isEnabled`.
template <class F>
bool MessageBoxPersistence::Try(const std::string& errorMessage, const fs::path& path, const F& work) {
    try {
        work();
        return true;
    } catch (...) {
        isEnabled = false;
        const auto error = std::current_exception();
        log.Error(error, errorMessage + path.string());
        onPersistenceError(error, errorMessage + path.string());
        return false;
    }
}

// Subtracts the size of deleted files from the total, and reports that there is space again if the storage was full. `bytes` can be
// larger than the total if Clear() has already subtracted the same file.
void MessageBoxPersistence::FreeStorage(std::uint64_t bytes) {
    storageBytesUsed -= std::min(storageBytesUsed, bytes);
    if (storageBytesUsed < maxStorageBytes && std::exchange(isStorageFull, false)) onPersistenceFull(false);
}

}  // namespace Vantor::AnalyticsSdk
