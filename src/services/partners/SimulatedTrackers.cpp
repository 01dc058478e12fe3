#include "services/partners/SimulatedTrackers.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Resources.h"
#include "services/partners/ConsentPlatform.h"
#include "services/partners/PartnerClock.h"

namespace Services {
namespace {

std::map<std::string, std::string> ToTexts(const Corvex::AnalyticsDataDispatching::AnalyticsDict& parameters) {
    std::map<std::string, std::string> texts;
    for (const auto& [key, value] : parameters) texts[key] = value.ToText();
    return texts;
}

}  // namespace

// Keeps a call of the game for tests and developers, if the player allows this service to use their data.
void SimulatedTracker::Note(Call call) {
    if (simulatedTroubles.isBroken) throw std::runtime_error("simulated failure");
    if (ConsentPlatform::IsAllowed(purpose)) calls.push_back(std::move(call));
    if (calls.size() > maxCalls) calls.pop_front();
}

// The game uses some analytics services of other companies. This class stands in for them. Here, it answers a call of the game, by
// calling `answer`. Tests can simulate that the service fails or stays silent.
void SimulatedTracker::AnswerLater(std::function<void()> answer) const {
    if (simulatedTroubles.isBroken) throw std::runtime_error("simulated failure");
    if (simulatedTroubles.isSilent) return;
    PartnerClock::CallLater(simulatedTroubles.delay, [answer = std::move(answer)] {
        // Real services answer on a thread of their own, so this does the same. But the main thread waits until the game has
        // handled the answer, so that both threads never work at the same time.
        PartnerClock::CallOnOtherThreadAndWait(answer);
    });
}

// --- Firebase

Firebase::Firebase() : SimulatedTracker("analytics") {
    const auto text = Engine::Resources::ReadText("settings/remoteConfig.json");
    if (text) values = Engine::FromJson<std::map<std::string, std::string>>(Engine::Json::parse(*text, nullptr, true, true));
}

void Firebase::CheckDependencies(std::function<void(std::string problem)> checked) {
    AnswerLater([checked, problem = std::string(simulatedTroubles.isRefused ? "UnavailableMissing" : "")] { checked(problem); });
}

// The game reports events to Firebase, an analytics service. This stand-in sends nothing, and only keeps the event for tests and
// developers.
void Firebase::LogEvent(const std::string& name, const Parameters& parameters) {
    const auto toText = [](const auto& value) { return fmt::format("{}", value); };   // values are texts or numbers
    Call call{name, {}};
    for (auto& [key, value] : parameters) call.parameters[key] = std::visit(toText, value);
    Note(std::move(call));   // keeps it, if the player allows analytics
}

// Simulates how Firebase downloads the remote configuration. Here, the values are already known, so this only calls `ended` a
// moment later. After the first call, the game also gets a token, to which push notifications could be sent.
void Firebase::Fetch(std::optional<std::chrono::seconds>, std::function<void()> ended) {
    AnswerLater(std::move(ended));
    if (isTokenReported) return;
    isTokenReported = true;
    AnswerLater([this] {
        if (tokenReceived) tokenReceived("lantern-harbor:" + Engine::Platform::GetDeviceId());
    });
}

void Firebase::Activate(std::function<void(bool isNew)> ended) {
    const bool isNew = !isActivated;
    isActivated = true;
    AnswerLater([ended, isNew] { ended(isNew); });
}

std::vector<std::string> Firebase::GetKeys() const {
    std::vector<std::string> keys;
    for (auto& [key, value] : values) keys.push_back(key);
    return keys;
}

std::string Firebase::GetText(const std::string& key) const {
    const auto found = values.find(key);
    return found == values.end() ? std::string() : found->second;
}

// --- Facebook

void FacebookEvents::LogAppEvent(const std::string& name, std::optional<float> valueToSum, const Parameters& parameters) {
    Call call{name, ToTexts(parameters)};
    if (valueToSum) call.parameters["value"] = fmt::format("{}", *valueToSum);
    Note(std::move(call));
}

void FacebookEvents::LogPurchase(float amount, const std::string& currency, const Parameters& parameters) {
    Call call{"Purchase", ToTexts(parameters)};
    call.parameters["amount"] = fmt::format("{} {}", amount, currency);
    Note(std::move(call));
}

// --- Adjust

void Adjust::AddSessionParameter(const std::string& name, const std::string& value) {
    Note({"AddSessionParameter", {{name, value}}});
}

// Stands in for Adjust, which finds out which ad has brought the player to the game. Here, all players come without an ad
// ("organic").
void Adjust::Start(const Config& config) {
    Note({"Start", {{"appToken", config.appToken}}});
    AnswerLater([this, attributionChanged = config.attributionChanged] {
        attribution = {{"network", "Organic"}, {"trackerName", "Organic"}, {"trackerToken", "organic"}};
        attributionChanged(attribution);
    });
}

void Adjust::TrackEvent(const std::string& token) {
    if (!isForgetful) Note({token, {}});
}

void Adjust::GdprForgetMe() {
    isForgetful = true;
    calls.clear();
}

}  // namespace Services
