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

// Returns the position from which the game wants to continue a download: 1000 for "Range: bytes=1000-", and 0 without such a
// header.
std::size_t GetBeginning(const Engine::WebRequest& request) {
    const std::string header = request.GetHeader("Range");
    const std::size_t numberBegin = header.find('=') + 1;   // 0 without a "=", because npos + 1 is 0
    std::size_t position = 0;
    std::from_chars(header.data() + numberBegin, header.data() + header.size(), position);
    return position;
}

}  // namespace

// Simulates the server from which the game downloads cities. Sends a file, or the rest of it if the game continues a download.
// Testers can simulate problems, such as slow or damaged downloads.
WebAnswer ContentHost::Answer(const Engine::WebRequest& request, const std::string& path) {
    const ContentTroubles& troubles = ContentTroubles::Get();
    if (Happens(troubles.refused)) return {.status = unavailable};
    // Everything that the server offers is in the folder "packages", for example the cities in "packages/packages".
    const auto serverFolder = Engine::Resources::FindFolderBeside("packages");
    const bool isInFolder = path.find("..") == std::string::npos && !path.starts_with('/');
    WebAnswer answer{.bytesPerSecond = troubles.bytesPerSecond};
    if (serverFolder && isInFolder) answer.file = *serverFolder / path;
    if (!std::filesystem::is_regular_file(answer.file)) return {.status = notFound};

    answer.offsetInFile = GetBeginning(request);
    const auto remainingSize = answer.GetSize();   // without what the game already has
    if (answer.offsetInFile > 0) answer.status = remainingSize > 0 ? partial : rangeNotSatisfiable;
    const bool isPackage = path.starts_with("packages/");
    if (isPackage && troubles.cutAfter > 0) answer.cutAfter = troubles.cutAfter;
    if (isPackage && remainingSize > 0 && Happens(troubles.garbled)) {
        // Send the same bytes from memory instead of the file, with one wrong bit. The game must notice it.
        answer.body = answer.Read(0, remainingSize);
        answer.body.back() ^= 1;
        answer.file.clear();
    }
    return answer;
}

}  // namespace Services
