#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace Vantor::AnalyticsSdk {

struct Coordinate {   // in degrees
    double latitude = 0;
    double longitude = 0;

    double GetDistance(const Coordinate& other) const;   // in kilometres, along the ground
};

// Tells how far apart two places are, without telling where: a place becomes its distances to points that only this
// installation knows. They come from a seed that never leaves the device.
class AnalyticsGeoDistanceEmbedder {
public:
    AnalyticsGeoDistanceEmbedder(const std::string& uniqueSeed, int dimension, int size);

    static std::string LoadSeed(const std::filesystem::path& folder);   // or makes one, which lasts

    std::vector<double> Embed(const Coordinate& place) const;           // as many as there are dimensions
    const std::string& GetEmbedderDigest() const { return digest; }     // whose places may be compared

private:
    std::vector<std::vector<Coordinate>> referenceSets;
    std::string digest;
};

}  // namespace Vantor::AnalyticsSdk
