#include "game/config/documents/ExperimentConfiguration.h"

#include <algorithm>

#include <fmt/format.h>

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

template class BaseConfiguration<ExperimentConfigurationWrapper>;

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsExperimentData;

const std::vector<Experiment>& ExperimentConfiguration::GetExperiments() const {
    static const std::vector<Experiment> none;
    return configuration ? configuration->experiments : none;
}

const Experiment* ExperimentConfiguration::GetExperimentWithName(const std::string& name) const {
    const auto& experiments = GetExperiments();
    const auto found = std::ranges::find(experiments, name, &Experiment::experimentName);
    return found != experiments.end() ? &*found : nullptr;
}

// Players in the control group only serve for comparison, so they don't count as participants.
bool ExperimentConfiguration::IsInExperiment(const std::string& experimentName) const {
    return std::ranges::any_of(GetExperiments(), [&](const Experiment& experiment) {
        return experiment.experimentName == experimentName && experiment.experimentGroup != controlGroup;
    });
}

std::optional<int> ExperimentConfiguration::GetExperimentalTileSet() const {
    const Experiment* experiment = GetExperimentWithName(chooseTileSet);
    if (!experiment || !experiment->configurationDelta) return {};
    return experiment->configurationDelta->startTileSetId;
}

std::string ExperimentConfiguration::GetTileSetExperimentGroup() const {
    const Experiment* experiment = GetExperimentWithName(chooseTileSet);
    return experiment ? experiment->experimentGroup : std::string();
}

// Returns true if the player takes part in the A/B test of levels for beginners, and this city belongs to the test.
bool ExperimentConfiguration::IsExperimentalWorld(const std::string& worldName) const {
    const Experiment* experiment = GetExperimentWithName(onboardingLevels);
    if (!experiment || !experiment->configurationDelta) return false;
    const auto& names = experiment->configurationDelta->experimentalWorldNames;
    return std::ranges::find(names, worldName) != names.end();
}

// Some offers are only for players who take part in a certain A/B test. The offer and the test then have the same tag. Returns true
// if one of the player's tests has this tag. An empty tag means any test that has no tag for offers.
bool ExperimentConfiguration::HasOfferExperimentTag(const std::string& experimentTag) const {
    for (const Experiment& experiment : GetExperiments()) {
        const auto& changes = experiment.configurationDelta;   // the settings that the test changes
        const std::string tagOfTest = changes && changes->offers ? changes->offers->experimentTag : std::string();
        if (tagOfTest == experimentTag) return true;
    }
    return false;
}

// Returns how the player's progress is saved, if an A/B test tries out another method.
std::optional<ProgressSaveMethod> ExperimentConfiguration::GetProgressSaveMethod() const {
    for (const Experiment& experiment : GetExperiments()) {
        const auto& delta = experiment.configurationDelta;
        if (delta && delta->progressSaveMethod) return delta->progressSaveMethod;
    }
    return {};
}

// Tells analytics in which experiments the player takes part, and in which group. Also prepares a text with the same information,
// which is added to other analytics events.
void ExperimentConfiguration::OnLoaded() {
    if (configuration) {
        std::erase_if(configuration->experiments, [](const Experiment& experiment) {   // entries that were null in the document
            return experiment.experimentName.empty() && !experiment.configurationDelta;
        });
    }

    experimentsAnalyticsString.clear();
    for (const auto& [name, group, delta] : GetExperiments()) {
        if (const auto analytics = DataFramework::Find<AnalyticsDataDispatcher>()) {
            analytics->FireExperimentRunning(
                AnalyticsExperimentData().SetExperimentName(name).SetExperimentGroup(group));
        }
        if (!experimentsAnalyticsString.empty()) experimentsAnalyticsString += ',';
        experimentsAnalyticsString += name + ':' + group;
    }
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::ConfigurationDelta>();
