#include "services/logs/LogService.h"

#include <nlohmann/json.hpp>

namespace Services {
namespace {

constexpr std::size_t maxBatches = 100;
constexpr double never = 1e9;

bool IsBatch(const Engine::Json& json) {
    return json.is_object() && json.contains("context") && json.contains("logs") && json["logs"].is_array();
}

}  // namespace

LogService& LogService::Get() {
    static LogService service;
    return service;
}

// Receives a batch of log entries. `status`, `delay` and `isSilent` simulate problems.
Engine::WebAnswer LogService::Answer(const Engine::WebRequest& request, const std::string& path) {
    constexpr int ok = 200, badRequest = 400, notFound = 404;
    if (isSilent) return {.delay = never};
    if (path != "logs/submit") return {.status = notFound, .delay = delay};
    if (status != ok) return {.status = status, .delay = delay};
    Engine::Json batch = Engine::Json::parse(request.body, nullptr, false);
    if (!IsBatch(batch)) return {.status = badRequest, .delay = delay};
    batches.push_back(std::move(batch));
    if (batches.size() > maxBatches) batches.pop_front();
    return {.delay = delay};
}

}  // namespace Services
