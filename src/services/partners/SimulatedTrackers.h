#pragma once

#include <deque>
#include <map>

#include "game/analytics/sinks/IAdjust.h"
#include "game/analytics/sinks/IFacebookEvents.h"
#include "game/analytics/sinks/IFirebase.h"

namespace Services {

// Simulates problems of an analytics service.
struct TrackerTroubles {
    double delay = 0;        // in seconds
    bool isSilent = false;   // if set, there is no answer
    bool isRefused = false;  // if set, the service says that it can't run on this device
    bool isBroken = false;   // if set, each call throws
};

// Base class for stand-ins of analytics services. `calls` has the latest calls that the player allows, so that tests and
// developers can look at them.
class SimulatedTracker {
public:
    struct Call {
        std::string name;
        std::map<std::string, std::string> parameters;
        bool operator==(const Call&) const = default;
    };

    TrackerTroubles simulatedTroubles;
    std::deque<Call> calls;

protected:
    explicit SimulatedTracker(const char* purpose) : purpose(purpose) {}

    void Note(Call call);
    void AnswerLater(std::function<void()> answer) const;   // calls `answer` on another thread, like a real service

private:
    static constexpr std::size_t maxCalls = 500;

    const char* const purpose;   // for ConsentPlatform::IsAllowed()
};

// Stands in for Firebase. The remote configuration is in assets/settings/remoteConfig.json.
class Firebase : public SimulatedTracker, public Corvex::IFirebase {
public:
    Firebase();

    void CheckDependencies(std::function<void(std::string problem)> checked) override;
    void EnableCollection() override { Note({"EnableCollection", {}}); }
    void SetUserId(const std::string& id) override { Note({"SetUserId", {{"id", id}}}); }
    void LogEvent(const std::string& name, const Parameters& parameters) override;

    void Fetch(std::optional<std::chrono::seconds> cacheExpiration, std::function<void()> ended) override;
    void Activate(std::function<void(bool isNew)> ended) override;
    std::vector<std::string> GetKeys() const override;
    std::string GetText(const std::string& key) const override;
    bool IsTrue(const std::string& key) const override { return GetText(key) == "true"; }

private:
    std::map<std::string, std::string> values;
    bool isActivated = false, isTokenReported = false;
};

class FacebookEvents : public SimulatedTracker, public Corvex::IFacebookEvents {
public:
    FacebookEvents() : SimulatedTracker("measuring") {}

    bool IsInitialized() const override { return !simulatedTroubles.isSilent && !simulatedTroubles.isRefused; }
    void LogAppEvent(const std::string& name, std::optional<float> valueToSum, const Parameters& parameters) override;
    void LogPurchase(float amount, const std::string& currency, const Parameters& parameters) override;
};

class Adjust : public SimulatedTracker, public Corvex::IAdjust {
public:
    Adjust() : SimulatedTracker("measuring") {}

    void AddSessionParameter(const std::string& name, const std::string& value) override;
    void Start(const Config& config) override;
    void TrackEvent(const std::string& token) override;
    Engine::Json GetAttribution() const override { return attribution; }
    void SetPushToken(const std::string& token) override {}
    void GdprForgetMe() override;

private:
    Engine::Json attribution;
    bool isForgetful = false;
};

}  // namespace Services
