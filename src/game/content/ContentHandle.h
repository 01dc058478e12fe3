#pragma once

#include <any>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace Engine {
class ResourcePack;
}

namespace Corvex {

enum class ContentStatus { None, Succeeded, Failed };

struct DownloadStatus {
    std::int64_t totalBytes = 0;   // 0 if nothing has to be downloaded
    std::int64_t downloadedBytes = 0;
};

// Handle for an operation with content, such as a load or a download. The operation runs by itself, and all copies of a handle
// refer to the same operation. ContentSystem::Release() frees the result, or cancels the operation if it is still running. After
// that, the handle is done and no longer valid.
class ContentHandle {
public:
    ContentHandle() = default;

    bool IsValid() const { return operation && !operation->isReleased; }
    bool IsDone() const { return !IsValid() || operation->status != ContentStatus::None; }
    ContentStatus GetStatus() const { return IsValid() ? operation->status : ContentStatus::None; }
    bool HasSucceeded() const { return GetStatus() == ContentStatus::Succeeded; }
    float GetProgress() const { return !operation ? 0 : IsDone() ? 1 : operation->progress; }
    DownloadStatus GetDownloadStatus() const { return operation ? operation->download : DownloadStatus(); }
    std::string GetError() const { return operation ? operation->error : std::string(); }

    std::any GetResult() const { return operation ? operation->result : std::any(); }
    template <class T>
    T GetResult() const {   // throws if the result has another type, or if there is none
        const T* result = operation ? std::any_cast<T>(&operation->result) : nullptr;
        if (!result) throw std::runtime_error("the content has another type than requested");
        return *result;
    }

    // Calls `call` in the frame in which the operation ends or is released, or at once if that has already happened.
    void OnCompleted(std::function<void(const ContentHandle&)> call) const {
        if (IsDone()) {
            call(*this);
        } else {
            operation->completed.push_back(std::move(call));
        }
    }

    friend bool operator==(const ContentHandle& a, const ContentHandle& b) { return a.operation == b.operation; }
    friend bool operator<(const ContentHandle& a, const ContentHandle& b) { return a.operation < b.operation; }

private:
    friend class ContentSystem;

    struct Operation {
        ContentStatus status = ContentStatus::None;
        bool isReleased = false;
        float progress = 0;
        DownloadStatus download;
        std::any result;
        std::shared_ptr<Engine::ResourcePack> pack;   // the package that contains the result
        // The folder of the package that was opened for the asset. It is also set if the asset was then loaded from the installed
        // game, because ContentSystem::HasNewerOnDevice() compares this folder with the latest one.
        std::filesystem::path folder;
        std::string error;
        std::vector<std::function<void(const ContentHandle&)>> completed;
    };
    explicit ContentHandle(std::shared_ptr<Operation> operation) : operation(std::move(operation)) {}

    std::shared_ptr<Operation> operation;
};

}  // namespace Corvex
