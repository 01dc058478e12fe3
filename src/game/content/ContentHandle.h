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
    std::int64_t totalBytes = 0;   // 0 where nothing has to be downloaded
    std::int64_t downloadedBytes = 0;
};

// One operation with content: a load, a download, a question. It goes on by itself and tells how far it has come; all
// copies stand for the same one. Who releases it gives up its result, or ends it if it is still under way: it is then
// done, and no longer valid.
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
    T GetResult() const {
        const T* result = operation ? std::any_cast<T>(&operation->result) : nullptr;
        if (!result) throw std::runtime_error("content is of another type than was asked for");
        return *result;
    }

    // In the frame in which it ends or is released; at once if that has been.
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
        std::shared_ptr<Engine::ResourcePack> pack;   // that it is a part of
        std::filesystem::path folder;                 // of the package that was asked for it, whether or not it had it
        std::string error;
        std::vector<std::function<void(const ContentHandle&)>> completed;
    };
    explicit ContentHandle(std::shared_ptr<Operation> operation) : operation(std::move(operation)) {}

    std::shared_ptr<Operation> operation;
};

}  // namespace Corvex
