#include "sdk/analytics/geo/AnalyticsGeoDistanceEmbedder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::AnalyticsSdk {
namespace {

const CommonSdk::Logger& log =
    CommonSdk::LoggerManager::GetLogger("Vantor.AnalyticsSdk.GeoDistance.AnalyticsGeoDistanceEmbedder");

constexpr double earthRadius = 6371.009;   // km
constexpr Coordinate lowest{-50, -150}, highest{75, 150};

// Returns the same numbers for the same seed, on all devices and in all versions.
class PseudoRandom {
public:
    explicit PseudoRandom(std::uint32_t seed) : state(seed) {}

    double Uniform(double min, double max) {
        state = state * 2438952949u + 1013904223u;
        return (max - min) * (state / 4294967296.0) + min;
    }

private:
    std::uint32_t state;
};

std::string GetDigest(const std::string& text) {
    std::string digits = CommonSdk::ToMd5(text);
    std::ranges::transform(digits, digits.begin(), [](unsigned char digit) { return std::tolower(digit); });
    return digits;
}

}  // namespace

double Coordinate::GetDistance(const Coordinate& other) const {
    constexpr double radians = std::numbers::pi / 180;
    const double from = latitude * radians, to = other.latitude * radians, east = (other.longitude - longitude) * radians;
    const double across = std::hypot(std::cos(to) * std::sin(east),
                                     std::cos(from) * std::sin(to) - std::sin(from) * std::cos(to) * std::cos(east));
    const double along = std::sin(from) * std::sin(to) + std::cos(from) * std::cos(to) * std::cos(east);
    return std::atan2(across, along) * earthRadius;
}

AnalyticsGeoDistanceEmbedder::AnalyticsGeoDistanceEmbedder(const std::string& uniqueSeed, int dimension, int size)
    : referenceSets(dimension, std::vector<Coordinate>(size)),
      digest(GetDigest(fmt::format("{}|{}|{}", uniqueSeed, dimension, size))) {
    PseudoRandom random(static_cast<std::uint32_t>(std::stoul(GetDigest(uniqueSeed).substr(0, 8), nullptr, 16)));
    for (auto& set : referenceSets) {
        for (Coordinate& point : set) {
            point.latitude = random.Uniform(lowest.latitude, highest.latitude);
            point.longitude = random.Uniform(lowest.longitude, highest.longitude);
        }
    }
}

std::vector<double> AnalyticsGeoDistanceEmbedder::Embed(const Coordinate& place) const {
    std::vector<double> distances;
    for (auto& set : referenceSets) {
        double nearest = std::numeric_limits<double>::max();
        for (const Coordinate& point : set) nearest = std::min(nearest, place.GetDistance(point));
        distances.push_back(nearest);
    }
    return distances;
}

std::string AnalyticsGeoDistanceEmbedder::LoadSeed(const std::filesystem::path& folder) {
    const auto file = folder / "geoDistanceEmbedderSeed";
    try {
        constexpr std::string_view mark = "\uFEFF";
        std::string seed = Engine::Files::Read(file).value_or("");
        if (seed.starts_with(mark)) seed.erase(0, mark.size());
        if (CommonSdk::IsGuid(seed)) return seed;
        if (!seed.empty()) log.Warn("Dropping a damaged seed");
    } catch (...) {
        log.Warn(std::current_exception(), "There was a problem reading the file " + file.string());
    }
    const std::string seed = Engine::Random::MakeGuid();
    try {
        std::filesystem::create_directories(folder);
        Engine::Files::Write(file, seed);
    } catch (...) {
        log.Warn(std::current_exception(), "There was a problem writing the file " + file.string());
    }
    return seed;
}

}  // namespace Vantor::AnalyticsSdk
