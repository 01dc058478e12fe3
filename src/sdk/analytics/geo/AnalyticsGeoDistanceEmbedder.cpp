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

// Returns the distance in kilometers along the earth's surface, with Vincenty's formula for a sphere.
double Coordinate::GetDistance(const Coordinate& other) const {
    constexpr double radiansPerDegree = std::numbers::pi / 180;
    const double latitude1 = latitude * radiansPerDegree, latitude2 = other.latitude * radiansPerDegree;
    const double longitudeDifference = (other.longitude - longitude) * radiansPerDegree;
    const double sine = std::hypot(
        std::cos(latitude2) * std::sin(longitudeDifference),
        std::cos(latitude1) * std::sin(latitude2) - std::sin(latitude1) * std::cos(latitude2) * std::cos(longitudeDifference));
    const double cosine =
        std::sin(latitude1) * std::sin(latitude2) + std::cos(latitude1) * std::cos(latitude2) * std::cos(longitudeDifference);
    return std::atan2(sine, cosine) * earthRadius;
}

// Analytics may know whether a player has moved far, but not where they are. So it only gets their distances to some random points
// on the earth, and doesn't know these points. This constructor chooses them: `dimension` sets with `size` points each.
//
// The same seed always gives the same points. `digest` tells analytics which distances belong to the same points, without
// revealing the seed.
AnalyticsGeoDistanceEmbedder::AnalyticsGeoDistanceEmbedder(const std::string& uniqueSeed, int dimension, int size)
    : referenceSets(dimension, std::vector<Coordinate>(size)),
      digest(GetDigest(fmt::format("{}|{}|{}", uniqueSeed, dimension, size))) {
    const std::string eightDigits = GetDigest(uniqueSeed).substr(0, 8);   // hexadecimal, so they are a number with 32 bits
    PseudoRandom random(static_cast<std::uint32_t>(std::stoul(eightDigits, nullptr, 16)));
    for (auto& set : referenceSets) {
        for (Coordinate& point : set) {
            point.latitude = random.Uniform(lowest.latitude, highest.latitude);
            point.longitude = random.Uniform(lowest.longitude, highest.longitude);
        }
    }
}

// Returns one number for each set of reference points: the distance to the nearest point of the set, in kilometers.
std::vector<double> AnalyticsGeoDistanceEmbedder::Embed(const Coordinate& place) const {
    std::vector<double> distances;
    for (auto& set : referenceSets) {
        double nearest = std::numeric_limits<double>::max();
        for (const Coordinate& point : set) nearest = std::min(nearest, place.GetDistance(point));
        distances.push_back(nearest);
    }
    return distances;
}

// Analytics doesn't get the player's position, but their distances to some secret points on the earth. These points are chosen at
// random, with the seed that this function returns. The seed is created once and then read from a file, so that the points stay the
// same.
std::string AnalyticsGeoDistanceEmbedder::LoadSeed(const std::filesystem::path& folder) {
    const auto file = folder / "geoDistanceEmbedderSeed";
    try {
        constexpr std::string_view byteOrderMark = "\uFEFF";   // files of older versions begin with it
        std::string seed = Engine::Files::Read(file).value_or("");
        if (seed.starts_with(byteOrderMark)) seed.erase(0, byteOrderMark.size());
        if (CommonSdk::IsGuid(seed)) return seed;
        if (!seed.empty()) log.Warn("Dropping a damaged seed");
    } catch (...) {
        log.Warn(std::current_exception(), "There was a problem reading the file " + file.string());
    }
    const std::string seed = Engine::Random::MakeGuid();
    try {   // if it can't be saved, it is valid until the game ends
        std::filesystem::create_directories(folder);
        Engine::Files::Write(file, seed);
    } catch (...) {
        log.Warn(std::current_exception(), "There was a problem writing the file " + file.string());
    }
    return seed;
}

}  // namespace Vantor::AnalyticsSdk
