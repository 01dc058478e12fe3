#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "sdk/common/collections/ICache.h"
#include "sdk/common/collections/PruneJob.h"
#include "sdk/common/collections/RecencyMap.h"

namespace Vantor::CommonSdk {

// The files of a cache: which there are, how old and how large, and which must go. Each bears the digest of its key. An
// entry may have more files, whose names are a dot, that digest and an ending.
//
// The folder is read at the first use. What goes wrong is logged and costs an entry, or the cache, but never the caller.
class CacheFiles {
public:
    using Path = std::filesystem::path;

    CacheFiles(const Path& root, std::shared_ptr<IExecutor> executor, const CacheLimits& limits,
               std::chrono::milliseconds pruneFrequency, bool useLastAccessTime);

    // What writes the entry's files returns their size.
    void Write(const std::string& key, const std::function<std::uint64_t(const Path& file)>& write);
    bool Read(const std::string& key, const std::function<void(const Path& file)>& read);   // whether there was one
    bool Contains(const std::string& key);
    int GetCount();

    void Delete(const std::string& key);
    void DeleteAll();
    void Prune();

private:
    struct Entry {
        std::int64_t time = 0;   // of the last write or, if that counts, use: Unix milliseconds
        std::uint64_t size = 0;
    };
    using Digest = std::string;

    bool IsReady();   // reads the folder the first time
    void Scan();
    Path GetFile(const Digest& digest) const { return root / digest.substr(0, 2) / digest; }
    void Put(const Digest& digest, const Entry& entry);
    void Remove(const Digest& digest);

    Path root;   // empty if it couldn't be made: then there is no cache
    const CacheLimits limits;
    const bool useLastAccessTime;
    bool isScanned = false;
    RecencyMap<Digest, Entry> entries;
    std::uint64_t totalSize = 0;
    PruneJob job;
};

}  // namespace Vantor::CommonSdk
