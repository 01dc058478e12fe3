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

// The parts of Firebase that the game uses: analytics, remote configuration and push notifications. Callbacks can come
// from any thread.
class IFirebase {
public:
    static inline std::shared_ptr<IFirebase> instance;   // null if the service isn't available

    using Parameters = std::vector<std::pair<std::string, std::variant<std::string, std::int64_t, double>>>;

    virtual ~IFirebase() = default;
    virtual void CheckDependencies(std::function<void(std::string problem)> checked) = 0;   // `problem` is empty on success

    virtual void EnableCollection() = 0;   // turns analytics on, in case it was turned off before
    virtual void SetUserId(const std::string& id) = 0;
    virtual void LogEvent(const std::string& name, const Parameters& parameters) = 0;

    // The remote configuration. Fetched values are only used after Activate(). If `cacheExpiration` is empty,
    // Firebase's default applies.
    virtual void Fetch(std::optional<std::chrono::seconds> cacheExpiration, std::function<void()> ended) = 0;
    virtual void Activate(std::function<void(bool isNew)> ended) = 0;
    virtual std::vector<std::string> GetKeys() const = 0;
    virtual std::string GetText(const std::string& key) const = 0;
    virtual bool IsTrue(const std::string& key) const = 0;

    std::function<void(std::string token)> tokenReceived;   // for push notifications
    std::function<void(std::string url)> linkReceived;
};

}  // namespace Corvex
