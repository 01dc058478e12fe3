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

// Returns false and logs the error if `work` throws.
template <class F>
bool Attempt(F work, std::string_view what) {
    try {
        work();
        return true;
    } catch (...) {
        const auto error = std::current_exception();
        log.Warn(error, fmt::format("An error occurred {} the file system: {}", what, GetMessage(error)));
        return false;
    }
}

std::vector<fs::path> ListCompanions(const fs::path& file) {
    std::vector<fs::path> companions;
    const std::string beginning = '.' + file.filename().string() + '.';
    for (auto& entry : fs::directory_iterator(file.parent_path())) {
        if (entry.path().filename().string().starts_with(beginning)) companions.push_back(entry.path());
    }
    return companions;
}

}  // namespace

CacheFiles::CacheFiles(const Path& folder, std::shared_ptr<IExecutor> executor, const CacheLimits& limits,
                       std::chrono::milliseconds pruneFrequency, bool useLastAccessTime)
    : root(folder), limits(limits), useLastAccessTime(useLastAccessTime),
      job(std::move(executor), [this] { Prune(); }, pruneFrequency) {
    try {
        fs::create_directories(root);
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, "Error creating directory for file system cache, caching is disabled: " + GetMessage(error));
        root.clear();
    }
}

void CacheFiles::Write(const std::string& key, const std::function<std::uint64_t(const Path& file)>& write) {
    if (!IsReady()) return;
    const Digest digest = ToMd5(key);
    const Path file = GetFile(digest);
    log.Debug([&] { return fmt::format("Cache Put for key '{}', file {}", key, file.string()); }, "Put");
    const auto save = [&] {
        fs::create_directories(file.parent_path());
        const std::uint64_t size = write(file);
        TouchFile(file);
        Put(digest, {GetNow(), size});
    };
    if (!Attempt(save, fmt::format("writing a cache entry for key '{}' to", key))) Delete(key);
}

bool CacheFiles::Read(const std::string& key, const std::function<void(const Path& file)>& read) {
    if (!IsReady()) return false;
    const Digest digest = ToMd5(key);
    const Entry* found = entries.Find(digest);
    if (found) {
        const Entry entry = *found;
        const Path file = GetFile(digest);
        const bool isExpired = limits.maxAge && entry.time + limits.maxAge->count() < GetNow();
        const auto load = [&] {
            read(file);
            if (!useLastAccessTime) return;
            TouchFile(file);
            Put(digest, {GetNow(), entry.size});
        };
        if (!isExpired && fs::exists(file) && Attempt(load, fmt::format("reading a cache entry for key '{}' from", key))) {
            log.Debug([&] { return fmt::format("Cache hit for key '{}', file {}", key, file.string()); }, "Get");
            return true;
        }
        Delete(key);
    }
    log.Debug([&] { return fmt::format("Cache miss for key '{}'", key); }, "Get");
    return false;
}

bool CacheFiles::Contains(const std::string& key) { return IsReady() && entries.Find(ToMd5(key)); }

int CacheFiles::GetCount() { return IsReady() ? entries.GetCount() : 0; }

void CacheFiles::Delete(const std::string& key) {
    if (!IsReady()) return;
    log.Debug([&] { return fmt::format("Cache invalidate for key '{}'", key); }, "Invalidate");
    Attempt([&] { Remove(ToMd5(key)); }, fmt::format("invalidating a cache entry with key {} from", key));
}

void CacheFiles::DeleteAll() {
    if (!IsReady()) return;
    log.Debug("Cache Invalidate All", "InvalidateAll");
    entries.Clear();
    totalSize = 0;
    const auto clear = [&] {
        fs::remove_all(root);
        fs::create_directories(root);
    };
    Attempt(clear, "invalidating all cache entries from");
}

void CacheFiles::Prune() {
    if (!IsReady()) return;
    const std::int64_t oldest = limits.maxAge ? GetNow() - limits.maxAge->count() : 0;
    const auto mustRemove = [&] {
        const bool areTooMany = limits.maxSize > 0 && entries.GetCount() > limits.maxSize;
        const bool areTooLarge = limits.maxBytes > 0 && totalSize > limits.maxBytes;
        return areTooMany || areTooLarge || entries.GetOldest().second.time < oldest;
    };
    const int count = entries.GetCount();
    const auto remove = [&] {
        while (entries.GetCount() > 0 && mustRemove()) Remove(Digest(entries.GetOldest().first));
    };
    Attempt(remove, "pruning cache entry values from");
    log.Debug([&] { return fmt::format("Cache pruned from {} to {} files.", count, entries.GetCount()); });
}

bool CacheFiles::IsReady() {
    if (root.empty() || isScanned) return !root.empty();
    isScanned = true;
    const Path versionFile = root.parent_path() / ('.' + root.filename().string() + ".version");
    const auto check = [&] {
        if (Engine::Files::Read(versionFile) == version) return;
        DeleteAll();
        const Path draft = root / ".version";   // in `root`, so that the next DeleteAll() removes the draft if renaming fails
        Engine::Files::Write(draft, version);
        fs::rename(draft, versionFile);
    };
    if (Attempt(check, "checking the version of the cache in") && Attempt([&] { Scan(); }, "listing the cache in")) {
        job.Start(std::chrono::milliseconds(1));
    }
    return true;
}

// Adds the cached files to `entries`, oldest first. Also deletes incomplete entries, which exist if the program was
// killed while it wrote or deleted an entry.
void CacheFiles::Scan() {
    std::map<std::string, Entry> found;
    std::vector<Path> companions;
    for (auto& file : fs::recursive_directory_iterator(root)) {
        if (!file.is_regular_file()) continue;
        const std::string name = file.path().filename();
        if (name.starts_with('.')) {
            companions.push_back(file.path());
        } else {
            found[name] = {GetWriteTime(file.path()), file.file_size()};
        }
    }
    for (auto& companion : companions) {
        const std::string name = companion.filename().string().substr(1);
        const auto owner = found.find(name.substr(0, name.find('.')));
        if (owner == found.end()) {
            fs::remove(companion);
        } else {
            owner->second.size += fs::file_size(companion);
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

void CacheFiles::Remove(const Digest& digest) {
    const Entry* entry = entries.Find(digest);
    const Path file = GetFile(digest);
    if (entry) totalSize -= entry->size;
    entries.Remove(digest);
    if (!fs::exists(file.parent_path())) return;
    fs::remove(file);   // delete this file first: if the program is killed now, Scan() deletes the companions
    for (auto& companion : ListCompanions(file)) fs::remove(companion);
}

}  // namespace Vantor::CommonSdk
