#include "services/logs/LogService.h"

#include <nlohmann/json.hpp>

namespace Services {
namespace {

constexpr std::size_t maxBatches = 100;

bool IsBatch(const Engine::Json& json) {
    return json.is_object() && json.contains("context") && json.contains("logs") && json["logs"].is_array();
}

}  // namespace

LogService& LogService::Get() {
    static LogService service;
    return service;
}

// Receives a batch of log entries.
Engine::WebAnswer LogService::Answer(const Engine::WebRequest& request, const std::string& path) {
    constexpr int badRequest = 400, notFound = 404;
    return simulatedTroubles.Answer([&]() -> Engine::WebAnswer {
        if (path != "logs/submit") return {.status = notFound};
        Engine::Json batch = Engine::Json::parse(request.body, nullptr, false);
        if (!IsBatch(batch)) return {.status = badRequest};
        batches.push_back(std::move(batch));
        if (batches.size() > maxBatches) batches.pop_front();
        return {};
    });
}

}  // namespace Services
