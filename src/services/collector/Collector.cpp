#include "services/collector/Collector.h"

#include "services/partners/ConsentPlatform.h"

namespace Services {
namespace {

constexpr std::size_t maxBoxes = 100;
constexpr std::string_view boxType = "x-vantor-avro/994";

}  // namespace

Collector& Collector::Get() {
    static Collector collector;
    return collector;
}

// The game reports to a server what players do (analytics). This is a stand-in for that server. It receives packets of events, the
// "message boxes", and keeps the latest ones for tests and developers.
Engine::WebAnswer Collector::Answer(const Engine::WebRequest& request, const std::string& path) {
    constexpr int notFound = 404, unsupportedMediaType = 415;
    return simulatedTroubles.Answer([&]() -> Engine::WebAnswer {
        if (!path.ends_with("/v1/messages")) return {.status = notFound};
        if (request.GetHeader("Content-Type") != boxType) return {.status = unsupportedMediaType};
        // The game sends its events even if the player doesn't allow analytics. The real server must check that itself, too.
        if (ConsentPlatform::IsAllowed("analytics")) boxes.push_back(request.body);
        if (boxes.size() > maxBoxes) boxes.pop_front();
        return {};
    });
}

}  // namespace Services
