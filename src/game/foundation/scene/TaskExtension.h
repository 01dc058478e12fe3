#pragma once

#include <chrono>
#include <future>

namespace Corvex::Extension {

class TaskExtension {
public:
    // Returns false if the task is still running or has thrown an exception.
    template <class T>
    static bool IsCompletedSuccessfully(const std::shared_future<T>& task) {
        if (!task.valid() || task.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
        try {
            task.get();
            return true;
        } catch (...) {
            return false;
        }
    }
};

}  // namespace Corvex::Extension
