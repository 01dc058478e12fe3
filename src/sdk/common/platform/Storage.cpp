#include "sdk/common/platform/Storage.h"

#include <sys/stat.h>

#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Platform.Storage");

// Returns the size of the drive that contains `path`, or how much of it is free, depending on `field`. The path needn't exist yet.
std::int64_t GetSpace(const fs::path& path, std::uintmax_t fs::space_info::*field) {
    std::error_code error;
    fs::path existing = path;
    while (!fs::exists(existing, error) && existing.has_relative_path()) existing = existing.parent_path();
    const fs::space_info space = fs::space(existing, error);
    if (!error) return static_cast<std::int64_t>(space.*field);
    log.Error("Error fetching filesystem size");
    return 0;
}

std::pair<std::int64_t, std::int64_t> GetAccessTime(const fs::path& file) {
    struct stat facts = {};
    stat(file.c_str(), &facts);
    return {facts.st_atim.tv_sec, facts.st_atim.tv_nsec};
}

}  // namespace

std::int64_t Storage::GetTotal() const { return GetSpace(dataPath, &fs::space_info::capacity); }
std::int64_t Storage::GetFree() const { return GetSpace(dataPath, &fs::space_info::free); }

// Finds out whether the drive records when a file was last read: writes a file, reads it a little later, and checks its time.
IFuture<bool> Storage::GetAccessTimeSupport() {
    if (accessTimeSupport) return accessTimeSupport;
    const fs::path file = dataPath / Engine::Random::MakeGuid();
    try {
        fs::create_directories(dataPath);
        Engine::Files::Write(file, "delete me");
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, fmt::format("Error creating directory {}: {}", dataPath.string(), GetMessage(error)));
        return accessTimeSupport = ExecutorExtensions::CompletedFuture(*executor, false);
    }
    constexpr int delayMs = 1500;   // long enough for a different time, even if the drive only records whole seconds
    return accessTimeSupport = executor->Execute(delayMs, [file, timeBefore = GetAccessTime(file)] {
        Engine::Files::Read(file);
        const bool isRecorded = GetAccessTime(file) != timeBefore;
        fs::remove(file);
        return isRecorded;
    });
}

}  // namespace Vantor::CommonSdk
