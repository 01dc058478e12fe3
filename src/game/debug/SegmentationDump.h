#pragma once

#include <string>

namespace Corvex {

struct SegmentationData;

// Which criteria the text lists: all of them, or fewer for events and offers. Only for offers, "de" and "DE" are the same country.
enum class SegmentationLines { All, OfEvents, OfOffers };

// Returns a text that explains whether the player belongs to a segment. It has one line for each criterion, with the result
// for the player.
std::string DescribeSegmentation(const SegmentationData& rule, SegmentationLines lines = SegmentationLines::All);
std::string DescribeSegmentation(const std::string& segmentationId, SegmentationLines lines = SegmentationLines::All);

}  // namespace Corvex
