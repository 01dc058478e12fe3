#pragma once

#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "sdk/common/collections/CacheFiles.h"

namespace Vantor::CommonSdk {

// Writes the values of a cache to files, and reads them back.
template <class Value>
class ICachePersister {
public:
    virtual ~ICachePersister() = default;

    virtual std::uint64_t Write(const std::filesystem::path& file, const Value& value) = 0;   // returns the size in bytes
    virtual Value Read(const std::filesystem::path& file) = 0;   // throws if the file can't be read
};

// Stores strings as they are, and values of other types as JSON.
template <class Value>
class DefaultCachePersister : public ICachePersister<Value> {
public:
    std::uint64_t Write(const std::filesystem::path& file, const Value& value) override {   // returns the size of the file
        std::string bytes;
        if constexpr (std::same_as<Value, std::string>) {
            bytes = value;
        } else {
            bytes = Engine::ToJson(value).dump();
        }
        Engine::Files::Write(file, bytes);
        return bytes.size();
    }
    Value Read(const std::filesystem::path& file) override {   // throws if the file is missing or damaged
        std::string bytes = Engine::Files::Read(file).value();
        if constexpr (std::same_as<Value, std::string>) {
            return bytes;
        } else {
            return Engine::FromJson<Value>(Engine::Json::parse(bytes));
        }
    }
};

// A cache on disk. Its entries are still there after a restart.
template <class Value>
class FileSystemCache : public ICache<std::string, Value> {
public:
    struct Options {
        CacheLimits limits;
        std::chrono::milliseconds pruneFrequency = PruneJob::defaultFrequency;
        bool useLastAccessTime = false;   // if true, reading an entry resets its age
    };

    FileSystemCache(const std::filesystem::path& root, std::shared_ptr<ICachePersister<Value>> persister,
                    std::shared_ptr<IExecutor> executor, const Options& options)
        : persister(std::move(persister)),
          files(root, std::move(executor), options.limits, options.pruneFrequency, options.useLastAccessTime) {}

    void Put(const std::string& key, Value value) override {
        files.Write(key, [&](const auto& file) { return persister->Write(file, value); });
    }
    std::optional<Value> Get(const std::string& key) override {
        std::optional<Value> value;
        const bool isThere = files.Read(key, [&](const auto& file) { value = persister->Read(file); });
        return isThere ? std::move(value) : std::nullopt;
    }
    bool ContainsKey(const std::string& key) override { return files.Contains(key); }
    int GetCount() override { return files.GetCount(); }

    void Invalidate(const std::string& key) override { files.Delete(key); }
    void InvalidateAll() override { files.DeleteAll(); }
    void Prune() { files.Prune(); }

private:
    const std::shared_ptr<ICachePersister<Value>> persister;
    CacheFiles files;
};

}  // namespace Vantor::CommonSdk
