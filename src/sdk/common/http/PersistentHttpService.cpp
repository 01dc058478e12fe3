#include "sdk/common/http/PersistentHttpService.h"

#include <algorithm>
#include <vector>

#include <nlohmann/json.hpp>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.PersistentHttpService");

// Each web request is saved in a file until it is finished. If the game ends before that, the next start sends the request again.
// The name of the file is the time of the request, so that several requests are sent in the same order again. Returns the current
// time in the format of these names: the local time in "ticks" of 100 ns since the year 1. This format mustn't change, because the
// files can come from an older version of the game.
std::int64_t GetTicks() {
    constexpr std::int64_t ticksPerMicrosecond = 10, ticksBefore1970 = 621'355'968'000'000'000;
    const auto now = Engine::Clock::GetUtc();
    const std::chrono::microseconds localTimeSince1970 = now.time_since_epoch() + Engine::Clock::GetLocalOffset(now);
    return ticksBefore1970 + localTimeSince1970.count() * ticksPerMicrosecond;
}

// Lists the saved requests in a folder, oldest first. The name of each file is the time of the request, and only has digits.
std::vector<fs::path> ListSavedRequests(const fs::path& folder) {
    std::vector<fs::path> files;
    for (auto& file : fs::directory_iterator(folder)) {
        const std::string name = file.path().filename();
        if (name.starts_with(".draft-")) {   // the program ended while it wrote this file, before it sent the request
            fs::remove(file.path());
        } else if (std::ranges::all_of(name, [](unsigned char letter) { return std::isdigit(letter); })) {
            files.push_back(file.path());
        }
    }
    std::ranges::sort(files);
    return files;
}

}  // namespace

// Creates the folder that contains all requests in progress, and sends those that earlier runs of the game haven't finished.
PersistentHttpService::PersistentHttpService(std::shared_ptr<IHttpService> service, fs::path folder)
    : service(std::move(service)), queueDir(std::move(folder)) {
    try {
        fs::create_directories(queueDir);
    } catch (...) {
        log.Error(std::current_exception(),
                  "Could not create queue directory, http request persistence will be disabled!");
        queueDir.clear();
    }
    if (!queueDir.empty()) SendLeftovers();
}

// Each web request is saved in a file until it is done. This function runs when the game starts. It sends the requests that were in
// progress when the game ended, in their old order.
void PersistentHttpService::SendLeftovers() {
    const std::vector<fs::path> files = ListSavedRequests(queueDir);
    // The name of each file is the time of the request. New files must get a later one, so note the latest.
    for (auto& file : files) lastTicks = std::max<std::int64_t>(lastTicks, std::atoll(file.filename().c_str()));
    for (auto& file : files) {
        try {
            Send(ReadStoredRequest(Engine::Json::parse(Engine::Files::Read(file).value())), file);
        } catch (...) {
            const auto error = std::current_exception();
            log.Error(error, fmt::format("Could not read request {}: {}", file.string(), GetMessage(error)));
            Engine::Files::SetAside(file);   // renames the file, so that the next start ignores it
        }
    }
}

// Sends a web request, and saves it in a file before that. If the game ends before the request is done, the next start sends it
// again. The name of the file is the time of the request, so that several requests are then sent in the same order.
IFuture<HttpResponse<>> PersistentHttpService::Request(const HttpRequest<>& request) {
    if (queueDir.empty()) return service->Request(request);   // the folder for the files couldn't be created
    lastTicks = std::max(lastTicks + 1, GetTicks());          // always later than the last one, even if the clock was set back
    const fs::path file = queueDir / std::to_string(lastTicks);
    Engine::Files::Write(file, ToStoredJson(request).dump());
    return Send(request, file);
}

// Sends a request that is saved in `file`, and deletes the file when the request has succeeded or failed. If the game ends before
// that, the file is still there, and the next start sends the request again.
IFuture<HttpResponse<>> PersistentHttpService::Send(const HttpRequest<>& request, const fs::path& file) {
    const auto response = service->Request(request);
    response.Finally([file] {
        std::error_code ignored;
        fs::remove(file, ignored);
    });
    return response;
}

}  // namespace Vantor::CommonSdk
