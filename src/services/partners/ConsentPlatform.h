#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "game/ads/consent/IConsentPlatform.h"

namespace Services {

// Stands in for the consent platform. The country decides whether it asks; what the player answered lies in a file of its
// own, which outlives the saved game. ConsentTroubles says what goes wrong.
//
// The game tells its partners the same whatever he answers: they ask here, each time, what they may know.
class ConsentPlatform : public Corvex::IConsentPlatform {
public:
    // "ads", "measuring" or "analytics". None while he has still to be asked.
    static std::optional<bool> FindConsent(std::string_view service);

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

    static Session Begin();
    static bool IsInRegion();
    void Ask(bool forEach, Answer answer);
    void AnswerAll(bool isGranted);
    void Save() const;

    std::filesystem::path path;
    Session session;
};

}  // namespace Services
