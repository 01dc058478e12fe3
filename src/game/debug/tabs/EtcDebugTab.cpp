#include "engine/core/JsonRecord.h"
#include "engine/platform/Platform.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/ads/network/AdTroubles.h"
#include "game/backend/BackendTroubles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/ContentTroubles.h"
#include "game/debug/DebugInfoItem.h"
#include "game/debug/DebugListTab.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/LoginTroubles.h"
#include "game/store/purchases/StoreTroubles.h"

namespace Corvex {
namespace {

using Engine::Platform;

// An experiment that the player takes part in, with the player's group and its changes to the configuration.
class DebugExperimentInfo : public BaseInfoItem {
public:
    // In an experiment, some players get a changed configuration, for example other prices. Prepares what a row of the debug menu
    // shows about it: the player's group, and the changes for this group.
    explicit DebugExperimentInfo(const Experiment& experiment) {
        state.name = experiment.experimentName + ": " + experiment.experimentGroup;
        state.info = DescribeChanges(experiment);
        state.color = ValidSegmentationColor;   // green, because the list only has experiments that the player takes part in
        state.isActive = std::nullopt;          // hides the buttons that start and end other items of the menu
    }
    State GetState() override { return state; }

private:
    static std::string DescribeChanges(const Experiment& experiment) {
        if (!experiment.configurationDelta) return "It changes nothing.";
        return Engine::ToJson(*experiment.configurationDelta, Engine::JsonFields::WithoutDefaults).dump(2);
    }

    State state;
};

struct Trouble {   // a problem that testers can switch on and off
    const char* name;
    std::function<bool()> isOn;
    std::function<void(bool)> set;
};

// Testers can let the game simulate problems, for example a slow server. Makes the switch for one problem. Types such as
// BackendTroubles have a field for each problem. If the switch is on, the field has the value `badValue`, which causes the problem.
// Otherwise it has its default.
template <class Troubles, class T>
Trouble Make(const char* name, T Troubles::*field, std::type_identity_t<T> badValue) {
    const T defaultValue = Troubles().*field;
    const auto isOn = [=] { return Troubles::Get().*field == badValue; };
    const auto set = [=](bool mustTurnOn) { Troubles::Get().*field = mustTurnOn ? badValue : defaultValue; };
    return {.name = name, .isOn = isOn, .set = set};
}

// Testers can let the game simulate problems of the phone and of services, for example a slow server. Returns a switch for each
// problem. Make() gets the text beside the switch, the field that simulates the problem, and the field's value if it is on.
std::vector<Trouble> GetTroubles() {
    return {
        {"No network", [] { return !Platform::IsNetworkReachable(); },
         [](bool isOn) {
             Platform::SetNetworkReachability(isOn ? std::optional(Engine::NetworkReachability::NotReachable) : std::nullopt);
         }},
        Make("Backend: answers after 5 seconds", &BackendTroubles::delay, 5),
        Make("Backend: refuses half of the calls", &BackendTroubles::refused, 0.5f),
        Make("Backend: half of the answers get lost", &BackendTroubles::lost, 0.5f),
        Make("Backend: half of the answers are damaged", &BackendTroubles::garbled, 0.5f),
        Make("Backend: under maintenance", &BackendTroubles::isUnderMaintenance, true),
        Make("Downloads: 100 kB a second", &ContentTroubles::bytesPerSecond, 1e5),
        Make("Downloads: half of them are refused", &ContentTroubles::refused, 0.5f),
        Make("Downloads: half of them are damaged", &ContentTroubles::garbled, 0.5f),
        Make("Logins: answer after 5 seconds", &LoginTroubles::delay, 5),
        Make("Logins: the player cancels", &LoginTroubles::answer, LoginTroubles::Answer::Cancelled),
        Make("Logins: are refused", &LoginTroubles::answer, LoginTroubles::Answer::Refused),
        Make("Logins: have expired", &LoginTroubles::areRevoked, true),
        Make("Store: answers after 5 seconds", &StoreTroubles::answerAfter, 5),
        Make("Store: the card is declined", &StoreTroubles::refusal, PurchaseFailureReason::PaymentDeclined),
        Make("Store: the payment stays open", &StoreTroubles::isPaymentOpen, true),
        Make("Store: reports a purchase twice", &StoreTroubles::isReportedTwice, true),
        Make("Store: forged receipts", &StoreTroubles::isReceiptForged, true),
        Make("Ads: none are loaded", &AdTroubles::neverLoads, true),
        Make("Ads: fail to show", &AdTroubles::failsToShow, true),
        Make("Ads: never open", &AdTroubles::neverOpens, true),
        Make("Ads: disappear without reporting it", &AdTroubles::vanishes, true),
        Make("Consent: the platform can't be reached", &ConsentTroubles::isUnreachable, true),
    };
}

}  // namespace

// Experiments, and simulated problems of services.
class EtcDebugTab : public DebugListTab {
protected:
    // Lists the experiments that the player takes part in. Below them are switches with which testers can let the game simulate
    // problems, for example a lost connection.
    void AddRows() override {
        for (const Experiment& experiment :
             DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().GetExperiments()) {
            Add<DebugInfoRow>().Init(std::make_shared<DebugExperimentInfo>(experiment));
        }
        for (const Trouble& trouble : GetTroubles()) Add<DebugToggleEntry>().SetData(trouble.name, trouble.isOn, trouble.set);
    }
};
REGISTER_COMPONENT(EtcDebugTab)

}  // namespace Corvex
