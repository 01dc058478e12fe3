#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/LazyLookup.h"
#include "game/config/records/ExperimentRecords.h"
#include "game/config/segmentation/SegmentationData.h"

namespace Corvex {

// The rules that everything targeted in the document refers to, and what is set for all players.
class CoreConfig {
public:
    struct ConfigValues {
        std::string segmentation;   // the id of a rule
        std::optional<bool> logGlyphWarnings;
        std::string addressableBaseUrl;   // {0} stands for the backend's host
    };

    std::optional<ConfigurationDelta> globalConfig;   // where no experiment decides
    std::vector<ConfigValues> config;
    std::vector<SegmentationData> segmentations;

    void FillSegmentationsLookup(bool soft);
    const SegmentationData* GetSegmentation(const std::string& id) const { return segmentationsLookup.Find(id); }

    const ConfigValues& GetCurrentConfig();   // the last that fits the player, or an error; worked out once a frame

    FIELDS(globalConfig, config, segmentations)

private:
    LazyLookup<SegmentationData> segmentationsLookup;
    std::optional<int> lastGotFrame;
    const ConfigValues* lastConfig = nullptr;
};

}  // namespace Corvex
