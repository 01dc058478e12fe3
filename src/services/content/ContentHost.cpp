#include "services/content/ContentHost.h"

#include <charconv>
#include <filesystem>

#include "engine/core/Random.h"
#include "engine/platform/Resources.h"
#include "game/content/ContentTroubles.h"

namespace Services {

using Corvex::ContentTroubles;
using Engine::WebAnswer;

namespace {

constexpr int partial = 206, notFound = 404, rangeNotSatisfiable = 416, unavailable = 503;

bool Happens(float share) { return share > 0 && Engine::Random::Value() <= share; }

// Returns 1000 for "Range: bytes=1000-", and 0 if there is no such header.
std::size_t GetBeginning(const Engine::WebRequest& request) {
    const std::string text = request.GetHeader("Range");
    std::size_t from = 0;
    std::from_chars(text.data() + std::min(text.find('=') + 1, text.size()), text.data() + text.size(), from);
    return from;
}

}  // namespace

WebAnswer ContentHost::Answer(const Engine::WebRequest& request, const std::string& path) {
    const ContentTroubles& troubles = ContentTroubles::Get();
    if (Happens(troubles.refused)) return {.status = unavailable};
    const auto folder = Engine::Resources::FindFolderBeside("packages");
    const bool isWithin = path.find("..") == std::string::npos && !path.starts_with('/');
    WebAnswer answer{.bytesPerSecond = troubles.bytesPerSecond};
    if (folder && isWithin) answer.file = *folder / path;
    if (!std::filesystem::is_regular_file(answer.file)) return {.status = notFound};

    answer.beginning = GetBeginning(request);
    if (answer.beginning > 0) answer.status = answer.GetSize() > 0 ? partial : rangeNotSatisfiable;
    const bool isPackage = path.starts_with("packages/");
    if (isPackage && troubles.cutAfter > 0) answer.cutAfter = troubles.cutAfter;
    if (isPackage && Happens(troubles.garbled)) {
        answer.body = answer.Read(0, answer.GetSize());
        answer.body.back() ^= 1;
        answer.file.clear();
    }
    return answer;
}

}  // namespace Services
