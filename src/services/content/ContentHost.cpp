#include "services/content/ContentHost.h"

#include <charconv>
#include <filesystem>

#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "game/content/ContentTroubles.h"

namespace Services {

using Corvex::ContentTroubles;
using Engine::WebAnswer;

namespace {

constexpr int partial = 206, notFound = 404, rangeNotSatisfiable = 416, unavailable = 503;

bool Happens(float share) { return share > 0 && Engine::Random::Value() <= share; }

std::size_t GetBeginning(const Engine::WebRequest& request) {   // of "bytes=1000-"
    const auto range = request.headers.find("Range");
    std::size_t from = 0;
    if (range == request.headers.end()) return from;
    const std::string& text = range->second;
    std::from_chars(text.data() + std::min(text.find('=') + 1, text.size()), text.data() + text.size(), from);
    return from;
}

}  // namespace

WebAnswer ContentHost::Answer(const Engine::WebRequest& request, const std::string& path) {
    const ContentTroubles& troubles = ContentTroubles::Get();
    if (Happens(troubles.refused)) return {.status = unavailable};
    const auto folder = Engine::Resources::FindFolderBeside("packages");
    const bool isWithin = path.find("..") == std::string::npos && !path.starts_with('/');
    auto body = folder && isWithin ? Engine::Files::Read(*folder / path) : std::nullopt;
    if (!body) return {.status = notFound};

    WebAnswer answer{.bytesPerSecond = troubles.bytesPerSecond};
    if (const std::size_t from = GetBeginning(request); from > 0) {
        if (from >= body->size()) return {.status = rangeNotSatisfiable};
        answer.status = partial;
        body->erase(0, from);
    }
    const bool isPackage = path.starts_with("packages/");
    if (isPackage && troubles.cutAfter > 0) answer.cutAfter = troubles.cutAfter;
    if (isPackage && Happens(troubles.garbled)) body->back() ^= 1;
    answer.body = std::move(*body);
    return answer;
}

}  // namespace Services
