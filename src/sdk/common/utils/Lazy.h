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
        std::call_once(isMade, [this] { value = make(); });
        return *value;
    }
    const T& operator*() const { return Get(); }
    const T& operator->() const { return Get(); }   // and on to what a pointer points to

    bool IsMade() const { return value.has_value(); }

private:
    const std::function<T()> make;
    mutable std::once_flag isMade;
    mutable std::optional<T> value;
};

}  // namespace Vantor::CommonSdk
