#include "sdk/analytics/store/MessageBoxPersistence.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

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
    std::int64_t time;    // the time of the last change in nanoseconds
    std::uint64_t size;   // 0 if it isn't a regular file
};

struct CloseFolder {
    void operator()(DIR* folder) const { closedir(folder); }
};

// Lists everything in the folder, with the size of regular files, and 0 for folders and links. Doesn't use std::filesystem, because
// that takes twice as long: there can be thousands of files, and the first frame has to wait until they are listed.
std::vector<File> ListFiles(const fs::path& path) {
    const std::unique_ptr<DIR, CloseFolder> folder(opendir(path.c_str()));
    if (!folder) throw std::system_error(errno, std::generic_category());
    std::vector<File> files;
    while (const dirent* entry = readdir(folder.get())) {
        const std::string_view name = entry->d_name;
        struct stat info = {};
        if (name == "." || name == ".." || fstatat(dirfd(folder.get()), entry->d_name, &info, AT_SYMLINK_NOFOLLOW) != 0) continue;
        const std::uint64_t size = S_ISREG(info.st_mode) ? static_cast<std::uint64_t>(info.st_size) : 0;
        files.push_back({std::string(name), info.st_mtim.tv_sec * 1'000'000'000 + info.st_mtim.tv_nsec, size});
    }
    return files;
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

// Returns the ids of the message boxes that earlier runs of the game couldn't send, oldest first.
std::deque<std::string> MessageBoxPersistence::Start() {
    const bool isMade = Try("An error occurred creating directory ", folder, [&] { fs::create_directories(folder); });
    if (!isMade) return {};
    std::vector<File> files;
    Try("There was a problem retrieving list of MessageBox id from storage ", folder, [&] {
        files = ListFiles(folder);
        std::erase_if(files, [&](const File& file) {
            const bool isMessageBox = CommonSdk::IsGuid(file.name) && file.size > 0;
            if (isMessageBox) return false;
            std::error_code error;
            fs::remove_all(folder / file.name, error);   // for example a file that was only partly written
            return true;
        });
    });
    std::ranges::sort(files, {}, &File::time);
    std::deque<std::string> ids;
    for (File& file : files) {
        storageBytesUsed += file.size;
        ids.push_back(std::move(file.name));
    }
    return ids;
}

// Saves a message box, so that its events survive the end of the game. Returns false if there is no space left, or after a disk
// error.
bool MessageBoxPersistence::Store(AvroMessageBox& box) {
    if (!isEnabled) return false;
    const fs::path file = folder / box.id;
    const bool isAlreadyStored = box.isPersisted && Touch(file);   // its new time moves the file to the end of the queue
    if (isAlreadyStored) {
        LogBox("Repersisting", box, storageBytesUsed);
        return true;
    }
    if (box.isPersisted) {   // the file doesn't exist any more, so subtract its size
        box.isPersisted = false;
        FreeStorage(box.avroBytes->size());
    }
    if (storageBytesUsed >= maxStorageBytes) {
        const bool isReported = std::exchange(isStorageFull, true);
        if (isReported) return false;
        LogBox("Storage full, not persisting", box, storageBytesUsed);
        onPersistenceFull(true);
        return false;
    }
    return Try("There was a problem persisting MessageBox file ", file, [&] {
        Engine::Files::Write(file, *box.avroBytes);
        Touch(file);   // sets a more exact time than writing does; the order of the queue depends on it
        box.isPersisted = true;
        storageBytesUsed += box.avroBytes->size();
        LogBox("Persisting", box, storageBytesUsed);
    });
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

// Deletes the file of a message box. If that fails, Try() stops all use of the disk, so it doesn't matter that the storage then
// counts as free.
void MessageBoxPersistence::Delete(AvroMessageBox& box) {
    if (!box.isPersisted) return;
    box.isPersisted = false;
    const fs::path file = folder / box.id;
    Try("An error occurred deleteing MessageBox file ", file, [&] { fs::remove(file); });
    FreeStorage(box.avroBytes->size());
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

// Runs `work`, which reads or writes files. If it throws, logs the error, returns false, and clears `isEnabled`. Other functions
// check this flag, and don't use the disk again until the next start of the game.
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
