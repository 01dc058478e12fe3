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

Engine::WebAnswer LogService::Answer(const Engine::WebRequest& request, const std::string& path) {
    if (isSilent) return {.delay = never};
    if (path != "logs/submit") return {.status = 404, .delay = delay};
    if (status != 200) return {.status = status, .delay = delay};
    Engine::Json batch = Engine::Json::parse(request.body, nullptr, false);
    if (!IsBatch(batch)) return {.status = 400, .delay = delay};
    batches.push_back(std::move(batch));
    if (batches.size() > maxBatches) batches.pop_front();
    return {.delay = delay};
}

}  // namespace Services
