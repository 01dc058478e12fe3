#pragma once

#include <filesystem>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Information about the drive on which the SDKs store their files.
class Storage {
public:
    Storage(std::filesystem::path dataPath, std::shared_ptr<IExecutor> executor)
        : dataPath(std::move(dataPath)), executor(std::move(executor)) {}

    // Return the size in bytes, or 0 if it can't be determined.
    std::int64_t GetTotal() const;
    std::int64_t GetFree() const;

    // Returns whether the drive records when a file was last read. The first call tests this, which takes 1.5 seconds.
    IFuture<bool> GetAccessTimeSupport();

private:
    const std::filesystem::path dataPath;
    const std::shared_ptr<IExecutor> executor;
    IFuture<bool> accessTimeSupport;
};

}  // namespace Vantor::CommonSdk
