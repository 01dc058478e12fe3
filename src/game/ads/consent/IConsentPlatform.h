#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Corvex {

// Asks players which services may use their data, if the law requires that. Answers
// arrive on the main thread, in a later frame or never.
class IConsentPlatform {
public:
    struct ServiceConsent {
        std::string name;
        bool status = false;        // granted
        bool isEssential = false;   // required by the game, so the player isn't asked
    };
    struct ReadyStatus {
        bool shouldCollectConsent = false;
        std::vector<ServiceConsent> consents;
    };
    struct PublishedApp {
        std::string bundleId;
    };
    enum class UserInteraction { AcceptAll, DenyAll, Granular, NoInteraction };
    struct UserResponse {
        UserInteraction userInteraction = UserInteraction::NoInteraction;
        std::vector<ServiceConsent> consents;
    };
    struct BannerSettings {
        std::string headerImageUrl;      // only for the first layer
        bool showsCloseButton = false;   // only for the second layer
        std::string variantName;
    };

    using Failed = std::function<void(const std::string& error)>;
    using Answer = std::function<void(const UserResponse& response)>;

    virtual ~IConsentPlatform() = default;

    virtual void Initialize(std::function<void(const ReadyStatus& status)> ready, Failed failed) = 0;
    virtual std::vector<PublishedApp> GetPublishedApps() const = 0;   // the first app's ID tells the player's region
    virtual void ClearUserSession(std::function<void()> cleared, Failed failed) = 0;

    virtual void ShowFirstLayer(const BannerSettings& look, Answer answer) = 0;    // a question with two answers
    virtual void ShowSecondLayer(const BannerSettings& look, Answer answer) = 0;   // a list with an answer for each service
    virtual void AcceptAll() = 0;
    virtual void DenyAll() = 0;

    virtual std::string GetControllerId() const = 0;
    virtual void GetTcfString(std::function<void(const std::string& consent)> answer) const = 0;

    static inline std::shared_ptr<IConsentPlatform> instance;
};

}  // namespace Corvex
