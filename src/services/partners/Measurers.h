#pragma once

#include <deque>
#include <map>

#include "game/analytics/sinks/IAdjust.h"
#include "game/analytics/sinks/IFacebookEvents.h"
#include "game/analytics/sinks/IFirebase.h"

namespace Services {

// What goes wrong at a service that counts what players do.
struct MeasurerTroubles {
    double delay = 0;        // seconds until it answers
    bool isSilent = false;
    bool isRefused = false;  // the device lacks what the service needs
    bool isBroken = false;   // each call fails
};

// Stand-ins for the services that count what players do. Each keeps what it was told last, in its order, to look at; but only
// what the player allows it to know. Until he has been asked that waits on his device.
class Measurer {
public:
    struct Call {
        std::string name;
        std::map<std::string, std::string> parameters;
        bool operator==(const Call&) const = default;
    };

    MeasurerTroubles troubles;
    std::deque<Call> calls;

protected:
    explicit Measurer(const char* purpose) : purpose(purpose) {}

    bool IsAllowed() const;
    void Note(Call call);
    void ForgetAll();
    void Answer(std::function<void()> answer) const;   // from a thread of its own

private:
    static constexpr std::size_t keptCalls = 500;

    const char* const purpose;   // by which the player knows it
    std::deque<Call> waiting;
};

// Its remote configuration lies in assets/settings/remoteConfig.json.
class Firebase : public Measurer, public Corvex::IFirebase {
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
    bool isActivated = false, isTokenTold = false;
};

class FacebookEvents : public Measurer, public Corvex::IFacebookEvents {
public:
    FacebookEvents() : Measurer("measuring") {}

    bool IsInitialized() const override { return !troubles.isSilent && !troubles.isRefused; }
    void LogAppEvent(const std::string& name, std::optional<float> valueToSum, const Parameters& parameters) override;
    void LogPurchase(float amount, const std::string& currency, const Parameters& parameters) override;
};

class Adjust : public Measurer, public Corvex::IAdjust {
public:
    Adjust() : Measurer("measuring") {}

    void AddSessionParameter(const std::string& name, const std::string& value) override;
    void Start(const Config& config) override;
    void TrackEvent(const std::string& token) override;
    Engine::Json GetAttribution() const override { return IsAllowed() ? attribution : Engine::Json(); }
    void SetPushToken(const std::string& token) override {}
    void GdprForgetMe() override;

private:
    void Attribute();

    std::function<void(Engine::Json attribution)> attributionChanged;
    Engine::Json attribution;
    bool isForgetful = false;
};

}  // namespace Services
