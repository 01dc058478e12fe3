#include "services/collector/Collector.h"

namespace Services {
namespace {

constexpr std::size_t keptBoxes = 100;
constexpr double never = 1e9;
constexpr std::string_view boxType = "x-vantor-avro/994";

}  // namespace

Collector& Collector::Get() {
    static Collector collector;
    return collector;
}

Engine::WebAnswer Collector::Answer(const Engine::WebRequest& request, const std::string& path) {
    if (troubles.isSilent) return {.delay = never};
    if (troubles.status != 0) return {.status = troubles.status, .delay = troubles.delay};
    if (!path.ends_with("/v1/messages")) return {.status = 404, .delay = troubles.delay};
    if (request.GetHeader("Content-Type") != boxType) return {.status = 415, .delay = troubles.delay};
    boxes.push_back(request.body);
    if (boxes.size() > keptBoxes) boxes.pop_front();
    return {.delay = troubles.delay, .isCut = troubles.losesAnswer};
}

}  // namespace Services
