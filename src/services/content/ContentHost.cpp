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

// Returns the file that the game downloads from the address `path`, or an empty path if there is none.
std::filesystem::path FindFile(const std::string& path) {
    const bool leavesFolder = path.find("..") != std::string::npos || path.starts_with('/');
    const auto serverFolder = Engine::Resources::FindFolderBeside("packages");   // contains everything that the server offers
    if (!serverFolder || leavesFolder) return {};
    const auto file = *serverFolder / path;
    return std::filesystem::is_regular_file(file) ? file : std::filesystem::path();
}

// Simulates a damaged download: sends the same bytes from memory instead of the file, with one wrong bit. The game must notice it.
void Garble(WebAnswer& answer) {
    answer.body = answer.Read(0, answer.GetSize());
    answer.body.back() ^= 1;
    answer.file.clear();
}

}  // namespace

// Simulates the server from which the game downloads its cities. Sends a file, or the rest of it if the game continues a download.
// Testers can simulate problems, such as slow or damaged downloads.
WebAnswer ContentHost::Answer(const Engine::WebRequest& request, const std::string& path) {
    const ContentTroubles& troubles = ContentTroubles::Get();
    if (Happens(troubles.refused)) return {.status = unavailable};
    WebAnswer answer{.file = FindFile(path), .bytesPerSecond = troubles.bytesPerSecond};
    if (answer.file.empty()) return {.status = notFound};

    answer.offsetInFile = GetBeginning(request);
    const auto remainingSize = answer.GetSize();   // without what the game already has
    if (answer.offsetInFile > 0) answer.status = remainingSize > 0 ? partial : rangeNotSatisfiable;

    const bool isPackage = path.starts_with("packages/");   // for example a city; all other files arrive intact
    if (isPackage && troubles.cutAfter > 0) answer.cutAfter = troubles.cutAfter;
    if (isPackage && remainingSize > 0 && Happens(troubles.garbled)) Garble(answer);
    return answer;
}

}  // namespace Services
