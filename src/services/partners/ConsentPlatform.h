#pragma once

#include <filesystem>
#include <string_view>

#include "game/ads/consent/IConsentPlatform.h"

namespace Services {

// Stands in for the consent platform, which asks players what partners may know about them. It only asks in some countries.
// The answers are saved in a separate file, which remains if the saved game is deleted. ConsentTroubles simulates problems.
//
// The game sends the same data to its partners whatever the player has answered. The partners call IsAllowed() before
// they use it.
class ConsentPlatform : public Corvex::IConsentPlatform {
public:
    // Returns true if a partner may use the player's data. `service` is "ads", "measuring" or "analytics".
    static bool IsAllowed(std::string_view service);

    ConsentPlatform();

    void Initialize(std::function<void(const ReadyStatus& status)> ready, Failed failed) override;
    std::vector<PublishedApp> GetPublishedApps() const override;
    void ClearUserSession(std::function<void()> cleared, Failed failed) override;

    void ShowFirstLayer(const BannerSettings& look, Answer answer) override { Ask(false, std::move(answer)); }
    void ShowSecondLayer(const BannerSettings& look, Answer answer) override { Ask(true, std::move(answer)); }
    void AcceptAll() override { AnswerAll(true); }
    void DenyAll() override { AnswerAll(false); }

    std::string GetControllerId() const override { return session.controllerId; }
    void GetTcfString(std::function<void(const std::string& consent)> answer) const override;

private:
    struct Session {
        std::string controllerId;
        bool isAnswered = false;
        std::vector<ServiceConsent> consents;
    };

    static Session MakeNewSession();
    static bool IsConsentRequired();   // depends on the player's country
    void Ask(bool asksForEachService, Answer answer);
    void AnswerAll(bool isGranted);
    void Save() const;

    std::filesystem::path path;
    Session session;
};

}  // namespace Services
