#pragma once

#include <filesystem>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// The drive on which the SDKs keep their files.
class Storage {
public:
    Storage(std::filesystem::path dataPath, std::shared_ptr<IExecutor> executor)
        : dataPath(std::move(dataPath)), executor(std::move(executor)) {}

    // Bytes; 0 if they can't be told.
    std::int64_t GetTotal() const;
    std::int64_t GetFree() const;

    // Whether it notes when a file was last read. That takes a test of 1.5 s, once.
    IFuture<bool> GetAccessTimeSupport();

private:
    const std::filesystem::path dataPath;
    const std::shared_ptr<IExecutor> executor;
    IFuture<bool> accessTimeSupport;
};

}  // namespace Vantor::CommonSdk
