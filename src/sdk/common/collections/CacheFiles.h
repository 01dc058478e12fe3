#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "sdk/common/collections/ICache.h"
#include "sdk/common/collections/PruneJob.h"
#include "sdk/common/collections/RecencyMap.h"

namespace Vantor::CommonSdk {

// Stores the files of a cache, and deletes old ones. Each file is named after the MD5 digest of its key. An entry can
// have additional files, which are named `.DIGEST.SUFFIX`.
//
// The folder is read on first use. File system errors are logged, never thrown. An error either loses one entry, or
// disables the cache.
class CacheFiles {
public:
    using Path = std::filesystem::path;

    CacheFiles(const Path& root, std::shared_ptr<IExecutor> executor, const CacheLimits& limits,
               std::chrono::milliseconds pruneFrequency, bool useLastAccessTime);

    // `write` creates the files of the entry and returns their total size in bytes.
    void Write(const std::string& key, const std::function<std::uint64_t(const Path& file)>& write);
    bool Read(const std::string& key, const std::function<void(const Path& file)>& read);   // false if missing or unreadable
    bool Contains(const std::string& key);
    int GetCount();

    void Delete(const std::string& key);
    void DeleteAll();
    void Prune();

private:
    struct Entry {
        std::int64_t time = 0;   // Unix milliseconds of the last write, or of the last read if `useLastAccessTime` is set
        std::uint64_t size = 0;
    };
    using Digest = std::string;

    bool Prepare();
    void DeleteOtherVersion();
    void Scan();
    bool ReadEntry(const std::string& key, Entry entry, const std::function<void(const Path& file)>& read);
    Path GetFile(const Digest& digest) const { return root / digest.substr(0, 2) / digest; }
    void Put(const Digest& digest, const Entry& entry);
    void Remove(const Digest& digest);

    Path root;   // empty if the folder couldn't be created, which disables the cache
    const CacheLimits limits;
    const bool useLastAccessTime;
    bool isPrepared = false;   // true after the first call of Prepare()
    RecencyMap<Digest, Entry> entries;
    std::uint64_t totalSize = 0;
    PruneJob pruneJob;
};

}  // namespace Vantor::CommonSdk
