#include "sdk/common/collections/CacheFiles.h"

#include "engine/platform/Files.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/extensions/Paths.h"
#include "sdk/common/logging/Logger.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Collections.FileSystemCache");

constexpr const char* version = "1";

std::int64_t GetNow() { return TimeFunctions::GetInstance()->GetCurrentTimeMillis(); }

// Returns false and logs the error if `work` throws. The log then says "An error occurred" and the text `doing`.
template <class F>
bool Attempt(F work, std::string_view doing) {
    try {
        work();
        return true;
    } catch (...) {
        const auto error = std::current_exception();
        log.Warn(error, fmt::format("An error occurred {}: {}", doing, GetMessage(error)));
        return false;
    }
}

// An entry of the cache can consist of several files: "NAME", and extra files such as ".NAME.SUFFIX". This function returns the
// extra files of the entry `file`.
std::vector<fs::path> ListExtraFiles(const fs::path& file) {
    std::vector<fs::path> extraFiles;
    const std::string beginning = '.' + file.filename().string() + '.';
    for (auto& entry : fs::directory_iterator(file.parent_path())) {
        if (entry.path().filename().string().starts_with(beginning)) extraFiles.push_back(entry.path());
    }
    return extraFiles;
}

// Returns the name of the entry to which an extra file belongs: "NAME" for ".NAME.SUFFIX".
std::string GetEntryName(const fs::path& extraFile) {
    const std::string nameAndSuffix = extraFile.filename().string().substr(1);
    return nameAndSuffix.substr(0, nameAndSuffix.find('.'));
}

}  // namespace

// Creates the folder of the cache. Nothing else happens until the cache is used: Prepare() then lists the files, and starts
// `pruneJob`, which deletes old files at regular intervals.
CacheFiles::CacheFiles(const Path& folder, std::shared_ptr<IExecutor> executor, const CacheLimits& limits,
                       std::chrono::milliseconds pruneFrequency, bool useLastAccessTime)
    : root(folder), limits(limits), useLastAccessTime(useLastAccessTime),
      pruneJob(std::move(executor), [this] { Prune(); }, pruneFrequency) {
    try {
        fs::create_directories(root);
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, "Error creating directory for file system cache, caching is disabled: " + GetMessage(error));
        root.clear();
    }
}

// Adds an entry to the cache, or replaces it. `write` creates the file of the entry, and can create others beside it. It returns
// their total size. If it throws, the entry is deleted.
void CacheFiles::Write(const std::string& key, const std::function<std::uint64_t(const Path& file)>& write) {
    if (!Prepare()) return;   // the folder of the cache couldn't be created
    const Digest digest = ToMd5(key);
    const Path file = GetFile(digest);
    log.Debug([&] { return fmt::format("Cache Put for key '{}', file {}", key, file.string()); }, "Put");
    const auto save = [&] {
        fs::create_directories(file.parent_path());
        const std::uint64_t size = write(file);
        TouchFile(file);   // sets a more exact time than writing does; the next start of the program sorts the entries by it
        Put(digest, {GetNow(), size});
    };
    if (!Attempt(save, fmt::format("writing a cache entry for key '{}' to the file system", key))) Delete(key);
}

// Looks for an entry in the cache, and calls `read` with its file. Returns false if there is no such entry, or if it is too old or
// can't be read.
bool CacheFiles::Read(const std::string& key, const std::function<void(const Path& file)>& read) {
    if (!Prepare()) return false;   // the folder of the cache couldn't be created
    const Digest digest = ToMd5(key);
    const Entry* entry = entries.Find(digest);
    const bool isRead = entry && ReadEntry(key, *entry, read);
    const auto describe = [&] {
        return isRead ? fmt::format("Cache hit for key '{}', file {}", key, GetFile(digest).string())
                      : fmt::format("Cache miss for key '{}'", key);
    };
    log.Debug(describe, "Get");
    return isRead;
}

// Calls `read` with the file of an entry. If the entry is too old or can't be read, deletes it and returns false.
bool CacheFiles::ReadEntry(const std::string& key, Entry entry, const std::function<void(const Path& file)>& read) {
    const Digest digest = ToMd5(key);
    const Path file = GetFile(digest);
    const auto load = [&] {
        read(file);
        if (!useLastAccessTime) return;   // the age of an entry then depends on when it was written
        TouchFile(file);                  // the next start of the program reads the time from the file
        Put(digest, {GetNow(), entry.size});   // the entry now counts as new, so Prune() deletes others first
    };
    const bool isExpired = limits.maxAge && entry.time + limits.maxAge->count() < GetNow();
    const std::string reading = fmt::format("reading a cache entry for key '{}' from the file system", key);
    const bool isRead = !isExpired && fs::exists(file) && Attempt(load, reading);
    if (!isRead) Delete(key);
    return isRead;
}

bool CacheFiles::Contains(const std::string& key) { return Prepare() && entries.Find(ToMd5(key)); }

int CacheFiles::GetCount() { return Prepare() ? entries.GetCount() : 0; }

void CacheFiles::Delete(const std::string& key) {
    if (!Prepare()) return;
    log.Debug([&] { return fmt::format("Cache invalidate for key '{}'", key); }, "Invalidate");
    Attempt([&] { Remove(ToMd5(key)); }, fmt::format("invalidating a cache entry with key {} from the file system", key));
}

// Empties the cache by replacing its whole folder.
void CacheFiles::DeleteAll() {
    if (!Prepare()) return;
    log.Debug("Cache Invalidate All", "InvalidateAll");
    entries.Clear();
    totalSize = 0;
    const auto clear = [&] {
        fs::remove_all(root);
        fs::create_directories(root);
    };
    Attempt(clear, "invalidating all cache entries from the file system");
}

// Deletes the oldest entries until the cache is within its limits. Runs at regular intervals.
void CacheFiles::Prune() {
    if (!Prepare()) return;
    const std::int64_t expiration = limits.maxAge ? GetNow() - limits.maxAge->count() : 0;   // entries before this are too old
    const auto mustRemoveOldest = [&] {
        const bool areTooMany = limits.maxSize > 0 && entries.GetCount() > limits.maxSize;
        const bool areTooLarge = limits.maxBytes > 0 && totalSize > limits.maxBytes;
        return areTooMany || areTooLarge || entries.GetOldest().second.time < expiration;
    };
    const int count = entries.GetCount();
    const auto remove = [&] {
        while (entries.GetCount() > 0 && mustRemoveOldest()) Remove(Digest(entries.GetOldest().first));
    };
    Attempt(remove, "pruning cache entry values from the file system");
    log.Debug([&] { return fmt::format("Cache pruned from {} to {} files.", count, entries.GetCount()); });
}

// This cache keeps its entries as files in a folder. All other functions call this one first. The first call lists the files that
// earlier runs of the program have saved. Returns false if the cache is disabled, because its folder couldn't be created.
bool CacheFiles::Prepare() {
    const bool isDisabled = root.empty();
    if (isDisabled) return false;
    if (isPrepared) return true;
    isPrepared = true;   // set this at once, because the functions below also call Prepare()
    const bool areFilesKnown =
        Attempt([&] { DeleteOtherVersion(); }, "checking the version of the cache in the file system") &&
        Attempt([&] { Scan(); }, "listing the cache in the file system");
    // From now on, `pruneJob` deletes old files at regular intervals. It can only find files that are known.
    constexpr std::chrono::milliseconds delayOfFirstRun(1);
    if (areFilesKnown) pruneJob.Start(delayOfFirstRun);
    return true;   // even if listing the files has failed: the cache then starts empty
}

// Deletes all files of the cache if an older version of the program has written them in another format.
void CacheFiles::DeleteOtherVersion() {
    // This file is beside the folder of the cache. If it were inside, DeleteAll() would delete it whenever the cache is emptied.
    const Path versionFile = root.parent_path() / ('.' + root.filename().string() + ".version");
    if (Engine::Files::Read(versionFile) == version) return;
    DeleteAll();
    Engine::Files::Write(versionFile, version);
}

// Runs when the cache is used for the first time. Lists the entries that earlier runs of the program have saved on disk.
//
// An entry consists of a file "NAME", and can have extra files such as ".NAME.SUFFIX". If the program was killed while it wrote or
// deleted an entry, only the extra files may be left. They are useless, so this function deletes them.
void CacheFiles::Scan() {
    std::map<Digest, Entry> found;   // the keys are the names of the files
    std::vector<Path> extraFiles;
    for (auto& file : fs::recursive_directory_iterator(root)) {
        if (!file.is_regular_file()) continue;
        const std::string name = file.path().filename();
        if (name.starts_with('.')) {
            extraFiles.push_back(file.path());
        } else {
            found[name] = {GetWriteTime(file.path()), file.file_size()};
        }
    }
    for (auto& extraFile : extraFiles) {
        const auto owner = found.find(GetEntryName(extraFile));
        if (owner == found.end()) {
            fs::remove(extraFile);
        } else {
            owner->second.size += fs::file_size(extraFile);
        }
    }
    // Add the oldest entries first: if the cache gets too large, it deletes its entries in the order in which they were added.
    std::vector<std::pair<Digest, Entry>> sorted(found.begin(), found.end());
    std::ranges::stable_sort(sorted, {}, [](const auto& each) { return each.second.time; });
    for (auto& [digest, entry] : sorted) Put(digest, entry);
}

void CacheFiles::Put(const Digest& digest, const Entry& entry) {
    if (const Entry* old = entries.Find(digest)) totalSize -= old->size;
    totalSize += entry.size;
    entries.Put(digest, entry);
}

// Deletes an entry of the cache. An entry has a file, and can have extra files beside it.
void CacheFiles::Remove(const Digest& digest) {
    if (const Entry* entry = entries.Find(digest)) totalSize -= entry->size;
    entries.Remove(digest);

    const Path file = GetFile(digest);
    if (!fs::exists(file.parent_path())) return;   // the entry has no files, and ListExtraFiles() would throw
    // Delete the extra files last. If the program is killed before that, its next start recognizes them as useless.
    fs::remove(file);
    for (auto& extraFile : ListExtraFiles(file)) fs::remove(extraFile);
}

}  // namespace Vantor::CommonSdk
