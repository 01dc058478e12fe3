#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/LazyLookup.h"
#include "game/config/records/ExperimentRecords.h"
#include "game/config/segmentation/SegmentationData.h"

namespace Corvex {

// Contains the segmentation rules, which describe groups of players. Other entries of the configuration refer to them by ID.
class CoreConfig {
public:
    struct ConfigValues {
        std::string segmentation;   // ID of a segmentation rule
        std::optional<bool> logGlyphWarnings;
        std::string addressableBaseUrl;   // {0} is replaced with the backend's host
    };

    std::optional<ConfigurationDelta> globalConfig;   // defaults for values that no experiment sets
    std::vector<ConfigValues> config;
    std::vector<SegmentationData> segmentations;

    void FillSegmentationsLookup(bool onlyOnce);
    const SegmentationData* GetSegmentation(const std::string& id) const { return segmentationsLookup.Find(id); }

    const ConfigValues& GetCurrentConfig();   // last element of `config` that fits the player; throws if none does

    FIELDS(globalConfig, config, segmentations)

private:
    LazyLookup<SegmentationData> segmentationsLookup;
    std::optional<int> lastGotFrame;
    const ConfigValues* lastConfig = nullptr;
};

}  // namespace Corvex
