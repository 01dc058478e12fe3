#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace Corvex {

// Firebase, as far as the game uses it: it counts events, tunes values from outside, and finds the device for messages. What it
// answers comes later, and from any thread.
class IFirebase {
public:
    static inline std::shared_ptr<IFirebase> instance;   // none without the service

    using Parameters = std::vector<std::pair<std::string, std::variant<std::string, std::int64_t, double>>>;

    virtual ~IFirebase() = default;
    virtual void CheckDependencies(std::function<void(std::string problem)> checked) = 0;   // empty: all is there

    virtual void EnableCollection() = 0;   // of analytics; installations may have switched it off
    virtual void SetUserId(const std::string& id) = 0;
    virtual void LogEvent(const std::string& name, const Parameters& parameters) = 0;

    // The remote configuration. What was fetched holds once it is activated.
    virtual void Fetch(std::optional<std::chrono::seconds> cacheExpiration, std::function<void()> ended) = 0;   // none: its own
    virtual void Activate(std::function<void(bool isNew)> ended) = 0;
    virtual std::vector<std::string> GetKeys() const = 0;
    virtual std::string GetText(const std::string& key) const = 0;
    virtual bool IsTrue(const std::string& key) const = 0;

    std::function<void(std::string token)> tokenReceived;   // for messages to the device
    std::function<void(std::string url)> linkReceived;
};

}  // namespace Corvex
