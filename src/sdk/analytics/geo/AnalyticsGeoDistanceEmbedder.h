#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace Vantor::AnalyticsSdk {

struct Coordinate {   // in degrees
    double latitude = 0;
    double longitude = 0;

    double GetDistance(const Coordinate& other) const;   // in kilometers, along the earth's surface
};

// Converts positions so that the distances between them can still be compared, but the positions themselves stay
// secret. The result is a list of distances to random reference points. The reference points depend on a seed that
// never leaves the device.
class AnalyticsGeoDistanceEmbedder {
public:
    AnalyticsGeoDistanceEmbedder(const std::string& uniqueSeed, int dimension, int size);

    static std::string LoadSeed(const std::filesystem::path& folder);   // creates and saves a seed if there is none yet

    std::vector<double> Embed(const Coordinate& place) const;           // returns `dimension` numbers
    const std::string& GetEmbedderDigest() const { return digest; }     // only positions with equal digests can be compared

private:
    std::vector<std::vector<Coordinate>> referenceSets;
    std::string digest;
};

}  // namespace Vantor::AnalyticsSdk
