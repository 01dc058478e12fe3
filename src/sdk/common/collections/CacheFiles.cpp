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

// Adds an entry to the cache, or replaces it. `write` gets the path of the entry's file, writes this file (and others beside it, if
// necessary), and returns their total size. If that fails, the entry is deleted again.
void CacheFiles::Write(const std::string& key, const std::function<std::uint64_t(const Path& file)>& write) {
    if (!Prepare()) return;
    const Digest digest = ToMd5(key);
    const Path file = GetFile(digest);
    log.Debug([&] { return fmt::format("Cache Put for key '{}', file {}", key, file.string()); }, "Put");
    const auto save = [&] {
        fs::create_directories(file.parent_path());
        const std::uint64_t size = write(file);
        TouchFile(file);   // sets a more exact time than writing does; at the next start, Scan() sorts the entries by it
        Put(digest, {GetNow(), size});
    };
    if (!Attempt(save, fmt::format("writing a cache entry for key '{}' to the file system", key))) Delete(key);
}

// Calls `read` with the file of a cached entry. Returns false if there is no such entry, or if it is too old or can't be read. Such
// an entry is deleted.
bool CacheFiles::Read(const std::string& key, const std::function<void(const Path& file)>& read) {
    if (!Prepare()) return false;
    const auto logMiss = [&] { log.Debug([&] { return fmt::format("Cache miss for key '{}'", key); }, "Get"); };
    const Digest digest = ToMd5(key);
    const Entry* found = entries.Find(digest);
    if (!found) {
        logMiss();
        return false;
    }
    const Entry entry = *found;
    const Path file = GetFile(digest);
    const auto load = [&] {
        read(file);
        if (!useLastAccessTime) return;   // the age of an entry then depends on when it was written
        TouchFile(file);
        Put(digest, {GetNow(), entry.size});
    };
    const bool isExpired = limits.maxAge && entry.time + limits.maxAge->count() < GetNow();
    const std::string reading = fmt::format("reading a cache entry for key '{}' from the file system", key);
    const bool isRead = !isExpired && fs::exists(file) && Attempt(load, reading);
    if (!isRead) {
        Delete(key);
        logMiss();
        return false;
    }
    log.Debug([&] { return fmt::format("Cache hit for key '{}', file {}", key, file.string()); }, "Get");
    return true;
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
    // First write the file under another name, so that it is never incomplete. This draft is inside the folder. So the next
    // DeleteAll() removes it if renaming fails.
    const Path draft = root / ".version";
    Engine::Files::Write(draft, version);
    fs::rename(draft, versionFile);
}

// Finds the cached entries on disk, and adds them to `entries`, oldest first. An entry consists of a file such as "DIGEST", and can
// have extra files such as ".DIGEST.SUFFIX". If the program was killed while it wrote or deleted an entry, only the extra files may
// exist. This deletes them.
void CacheFiles::Scan() {
    std::map<std::string, Entry> found;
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
        const std::string name = extraFile.filename().string().substr(1);   // "DIGEST.SUFFIX"
        const auto owner = found.find(name.substr(0, name.find('.')));      // the file "DIGEST"
        if (owner == found.end()) {
            fs::remove(extraFile);
        } else {
            owner->second.size += fs::file_size(extraFile);
        }
    }
    std::vector<std::pair<Digest, Entry>> sorted(found.begin(), found.end());
    std::ranges::stable_sort(sorted, {}, [](const auto& each) { return each.second.time; });
    for (auto& [digest, entry] : sorted) Put(digest, entry);
}

void CacheFiles::Put(const Digest& digest, const Entry& entry) {
    if (const Entry* old = entries.Find(digest)) totalSize -= old->size;
    totalSize += entry.size;
    entries.Put(digest, entry);
}

// Deletes an entry of the cache, with all its files.
void CacheFiles::Remove(const Digest& digest) {
    const Entry* entry = entries.Find(digest);
    const Path file = GetFile(digest);
    if (entry) totalSize -= entry->size;
    entries.Remove(digest);
    if (!fs::exists(file.parent_path())) return;   // ListExtraFiles() would throw
    fs::remove(file);   // delete this file first: if the program is killed now, Scan() deletes the extra files
    for (auto& extraFile : ListExtraFiles(file)) fs::remove(extraFile);
}

}  // namespace Vantor::CommonSdk
