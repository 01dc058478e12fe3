#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

namespace Vantor::CommonSdk {

// What a cache may keep. It is looked after now and then, so that it may hold more in between. 0: as much as there is.
struct CacheLimits {
    int maxSize = 0;   // entries
    std::uint64_t maxBytes = 0;
    std::optional<std::chrono::milliseconds> maxAge = {};   // none: for ever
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
