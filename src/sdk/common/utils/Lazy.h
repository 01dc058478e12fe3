#pragma once

#include <functional>
#include <mutex>
#include <optional>

namespace Vantor::CommonSdk {

// A value that is made when somebody first asks for it. If that fails, the next one who asks tries again.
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
    const T& operator->() const { return Get(); }   // and on to what a pointer points to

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
