#pragma once

#include <limits>
#include <vector>

#include "sdk/common/Event.h"
#include "sdk/common/collections/ICache.h"
#include "sdk/common/collections/PruneJob.h"
#include "sdk/common/collections/RecencyMap.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// A cache in memory. If it gets too large, it drops the entries that were written longest ago, even if they were read
// recently. Not thread-safe: use the cache only on the thread of its executor.
template <class Key, class Value>
class MemoryCache : public ICache<Key, Value> {
public:
    explicit MemoryCache(std::shared_ptr<IExecutor> executor = {},
                         std::shared_ptr<const ITimeFunctions> timeFunctions = TimeFunctions::GetInstance())
        : timeFunctions(std::move(timeFunctions)), job(std::move(executor), [this] { Prune(); }) {
        job.Start();
    }

    CacheLimits limits;
    int pruneEvery = 50;   // prunes after this many calls; Get() and ContainsKey() only count if `limits.maxAge` is set
    std::function<Value(const Key&)> valueProvider;            // optional: creates missing values
    std::function<std::uint64_t(const Value&)> valueSizer;     // optional: needed for `limits.maxBytes`
    Event<const std::vector<Key>&> onKeysDeleted;              // not raised if Put() replaces a value

    void Put(const Key& key, Value value) override {
        if (const Entry* old = entries.Find(key)) bytes -= GetSize(old->value);
        bytes += GetSize(value);
        entries.Put(key, {std::move(value), GetExpiration()});
        PruneIfDue();
    }

    // Returns the value of a key. If there is none, `valueProvider` creates it. Without a `valueProvider`, the result is empty.
    // Expired entries are still returned until the next Prune().
    std::optional<Value> Get(const Key& key) override {
        if (limits.maxAge) PruneIfDue();   // entries can have expired; otherwise, only Put() can make pruning necessary
        if (const Entry* entry = entries.Find(key)) return entry->value;
        if (!valueProvider) return std::nullopt;
        Value value = valueProvider(key);
        Put(key, value);
        return value;
    }
    bool ContainsKey(const Key& key) override {
        if (limits.maxAge) PruneIfDue();
        return entries.Find(key) != nullptr;
    }
    int GetCount() override {
        PruneIfDue();
        return entries.GetCount();
    }
    std::vector<Value> GetValues() {   // oldest first
        PruneIfDue();
        std::vector<Value> values;
        for (auto& [key, entry] : entries) values.push_back(entry.value);
        return values;
    }

    void Invalidate(const Key& key) override {
        if (!entries.Find(key)) return;
        Remove(key);
        onKeysDeleted({key});
    }
    void InvalidateAll() override {
        std::vector<Key> keys;
        for (auto& [key, entry] : entries) keys.push_back(key);
        entries.Clear();
        bytes = 0;
        onKeysDeleted(keys);
    }

    // Removes the oldest entries until the cache is within its limits.
    void Prune() {
        callsSincePrune = 0;
        const std::int64_t now = timeFunctions->GetCurrentTimeMillis();
        const auto mustRemoveOldest = [&] {
            const bool isExpired = entries.GetOldest().second.expiration < now;
            const bool areTooMany = limits.maxSize > 0 && entries.GetCount() > limits.maxSize;
            const bool areTooLarge = limits.maxBytes > 0 && bytes > limits.maxBytes;
            return isExpired || areTooMany || areTooLarge;
        };
        std::vector<Key> removed;
        while (entries.GetCount() > 0 && mustRemoveOldest()) {
            removed.push_back(entries.GetOldest().first);
            Remove(removed.back());
        }
        if (!removed.empty()) onKeysDeleted(removed);
    }

private:
    struct Entry {
        Value value;
        std::int64_t expiration;   // Unix milliseconds
    };

    std::int64_t GetExpiration() const {
        if (!limits.maxAge) return std::numeric_limits<std::int64_t>::max();
        return timeFunctions->GetCurrentTimeMillis() + limits.maxAge->count();
    }
    std::uint64_t GetSize(const Value& value) const { return valueSizer ? valueSizer(value) : 0; }

    void Remove(const Key& key) {
        bytes -= GetSize(entries.Find(key)->value);
        entries.Remove(key);
    }
    void PruneIfDue() {   // checks the limits only on every `pruneEvery`th call
        if (++callsSincePrune < pruneEvery) return;
        job.Reset();
        Prune();
    }

    const std::shared_ptr<const ITimeFunctions> timeFunctions;
    RecencyMap<Key, Entry> entries;
    std::uint64_t bytes = 0;
    int callsSincePrune = 0;
    PruneJob job;   // must be the last member, so that it stops before the other members are destroyed
};

}  // namespace Vantor::CommonSdk
