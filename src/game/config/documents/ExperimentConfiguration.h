#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/documents/BaseConfiguration.h"
#include "game/config/records/ExperimentRecords.h"

namespace Corvex {

extern template class BaseConfiguration<ExperimentConfigurationWrapper>;

// The experiments that the player takes part in. For players in a control group, IsInExperiment() returns false. But if
// the document changes values for the control group, these changes apply to them, too.
class ExperimentConfiguration : public BaseConfiguration<ExperimentConfigurationWrapper> {
public:
    static constexpr const char* controlGroup = "ControlGroup";
    static constexpr const char* chooseTileSet = "003_ChooseTileset";
    static constexpr const char* bundlePurchasing = "006_BundlePurchasing";
    static constexpr const char* onboardingLevels = "008_OnboardingLevels";
    static constexpr const char* onboardingPhase2 = "074_Onboarding_Phase_2";

    ExperimentConfiguration() : BaseConfiguration("ExperimentConfiguration") {}

    bool HasExperiments() const { return !GetExperiments().empty(); }
    const std::vector<Experiment>& GetExperiments() const;
    const Experiment* GetExperimentWithName(const std::string& name) const;

    bool IsInExperiment(const std::string& experimentName) const;
    bool HasChooseTileSetExperiment() const { return IsInExperiment(chooseTileSet); }
    bool HasBundlePurchasingExperiment() const { return IsInExperiment(bundlePurchasing); }
    bool HasOnboardingLevelsExperiment() const { return IsInExperiment(onboardingLevels); }
    bool HasOnboardingPhase2Experiment() const { return IsInExperiment(onboardingPhase2); }

    std::optional<int> GetExperimentalTileSet() const;
    std::string GetTileSetExperimentGroup() const;
    bool IsExperimentalWorld(const std::string& worldName) const;
    bool HasOfferExperimentTag(const std::string& experimentTag) const;
    std::optional<ProgressSaveMethod> GetProgressSaveMethod() const;

    // For example "003_ChooseTileset:B,006_BundlePurchasing:ControlGroup".
    const std::string& GetExperimentsAnalyticsString() const { return experimentsAnalyticsString; }

protected:
    void OnLoaded() override;

private:
    std::string experimentsAnalyticsString;
};

}  // namespace Corvex
