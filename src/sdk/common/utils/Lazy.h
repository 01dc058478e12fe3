#pragma once

#include <functional>
#include <mutex>
#include <optional>

namespace Vantor::CommonSdk {

// A value that is created on first use. If that throws, the next use tries again. Thread-safe.
template <class T>
class Lazy {
public:
    Lazy(std::function<T()> make) : make(std::move(make)) {}

    const T& Get() const {
        const std::lock_guard lock(mutex);
        if (!value) value = make();
        return *value;
    }
    const T& operator*() const { return Get(); }
    const T& operator->() const { return Get(); }   // if T is a pointer, `lazy->` accesses the object that it points to

    bool IsMade() const {
        const std::lock_guard lock(mutex);
        return value.has_value();
    }

private:
    const std::function<T()> make;
    mutable std::mutex mutex;
    mutable std::optional<T> value;
};

}  // namespace Vantor::CommonSdk
