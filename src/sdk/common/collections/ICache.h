#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

namespace Vantor::CommonSdk {

// Limits of a cache; 0 means unlimited. They are only checked from time to time, so a cache can exceed them in between.
struct CacheLimits {
    int maxSize = 0;   // number of entries
    std::uint64_t maxBytes = 0;
    std::optional<std::chrono::milliseconds> maxAge = {};   // empty if entries never expire
};

template <class Key, class Value>
class ICache {
public:
    virtual ~ICache() = default;

    virtual void Put(const Key& key, Value value) = 0;
    virtual std::optional<Value> Get(const Key& key) = 0;
    virtual bool ContainsKey(const Key& key) = 0;
    virtual int GetCount() = 0;

    virtual void Invalidate(const Key& key) = 0;
    virtual void InvalidateAll() = 0;
};

}  // namespace Vantor::CommonSdk
