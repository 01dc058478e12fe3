#pragma once

#include <string>

namespace Corvex {

struct SegmentationData;

// Why the player belongs to a group or not: each criterion of its rule, and whether he meets it.
enum class SegmentationLines { All, OfEvents, OfOffers };   // the last two have fewer; for offers the case of countries is the same
std::string FillSegmentations(const SegmentationData& rule, SegmentationLines lines = SegmentationLines::All);
std::string FillSegmentations(const std::string& segmentationId, SegmentationLines lines = SegmentationLines::All);

}  // namespace Corvex
