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

// Stands in for the server that collects analytics events. Receives a message box, which contains several events. The latest ones
// are kept in `boxes`, for tests and developers.
Engine::WebAnswer Collector::Answer(const Engine::WebRequest& request, const std::string& path) {
    constexpr int notFound = 404, unsupportedMediaType = 415;
    return simulatedTroubles.Answer([&]() -> Engine::WebAnswer {
        if (!path.ends_with("/v1/messages")) return {.status = notFound};
        if (request.GetHeader("Content-Type") != boxType) return {.status = unsupportedMediaType};
        // Only keeps boxes if the player allows analytics. The game sends them in any case: all partners must check the consent
        // themselves. The event about this consent is kept, too, because the game saves the consent before it sends the event.
        if (ConsentPlatform::FindConsent("analytics").value_or(false)) boxes.push_back(request.body);
        if (boxes.size() > maxBoxes) boxes.pop_front();
        return {};
    });
}

}  // namespace Services
