#include "services/partners/ConsentPlatform.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "game/ads/consent/ConsentSettings.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "services/SealedFile.h"
#include "services/partners/ConsentScreen.h"
#include "services/partners/PartnerClock.h"

namespace Services {

using Corvex::ConsentTroubles;
using Corvex::MainThreadDispatcher;

namespace {

// Countries in which players must be asked: the European Economic Area, the United Kingdom and Switzerland.
constexpr std::string_view countries[] = {
    "AT", "BE", "BG", "CH", "CY", "CZ", "DE", "DK", "EE", "ES", "FI", "FR", "GB", "GR", "HR", "HU", "IE",
    "IS", "IT", "LI", "LT", "LU", "LV", "MT", "NL", "NO", "PL", "PT", "RO", "SE", "SI", "SK",
};

}  // namespace

// Tells a partner whether it may use the player's data. Where the law doesn't require consent, it always may.
bool ConsentPlatform::IsAllowed(std::string_view service) {
    const auto platform = std::dynamic_pointer_cast<ConsentPlatform>(instance);   // only null in tests without services
    if (!platform || !IsConsentRequired()) return true;
    const auto hasAgreed = [&](const ServiceConsent& consent) { return consent.name == service && consent.status; };
    return platform->session.isAnswered && std::ranges::any_of(platform->session.consents, hasAgreed);
}

// If the answers can't be read, the player is asked again. The constructor mustn't throw, because without a consent platform, the
// partners would use all data.
ConsentPlatform::ConsentPlatform() : path(Engine::Files::GetDataFolder() / "consent.json"), session(MakeNewSession()) {
    Engine::Guard([this] { session = ReadState(path, session); }, "while reading the player's consents");
}

ConsentPlatform::Session ConsentPlatform::MakeNewSession() {
    return {.controllerId = Engine::Random::MakeGuid(),
            .consents = {{"game", true, true}, {"ads"}, {"measuring"}, {"analytics"}}};
}

// In some countries, the game must ask players before its partners, such as ad networks, may use their data. Returns true if the
// player is in such a country.
bool ConsentPlatform::IsConsentRequired() {
    std::string country = ConsentTroubles::Get().country;   // tests and testers can choose one
    if (country.empty()) {
        const std::string culture = Engine::Platform::GetCulture();   // language and country, for example "de-AT"
        country = culture.substr(culture.find('-') + 1);
    }
    return std::ranges::find(countries, country) != std::end(countries);
}

void ConsentPlatform::Save() const { SaveState(path, Engine::ToJson(session).dump(1)); }

// Tells the game whether it must ask the player now. This is a stand-in for a real platform, so it can also simulate problems.
void ConsentPlatform::Initialize(std::function<void(const ReadyStatus& status)> ready, Failed failed) {
    const ConsentTroubles& simulated = ConsentTroubles::Get();
    if (simulated.isSilent) return;
    if (simulated.isUnreachable) return PartnerClock::CallLater(simulated.delay, [failed] { failed("unreachable"); });
    PartnerClock::CallLater(simulated.delay, [this, ready] {
        // Players in a region that the platform doesn't know are asked, too.
        const bool isAnswerNeeded = IsConsentRequired() || ConsentTroubles::Get().hasUnknownRegion;
        ready({.shouldCollectConsent = isAnswerNeeded && !session.isAnswered, .consents = session.consents});
    });
}

std::vector<ConsentPlatform::PublishedApp> ConsentPlatform::GetPublishedApps() const {
    const auto& settings = Corvex::ConsentSettings::Get();
    if (ConsentTroubles::Get().hasUnknownRegion) return {{"elsewhere"}};
    return {{IsConsentRequired() ? settings.consentRegionId : settings.noConsentRegionId}};
}

// Forgets what the player has allowed, so that they are asked again. Like the real platform, this answers after a moment. Testers
// can let it fail.
void ConsentPlatform::ClearUserSession(std::function<void()> cleared, Failed failed) {
    const ConsentTroubles& troubles = ConsentTroubles::Get();
    if (troubles.cannotClearSession) return PartnerClock::CallLater(troubles.delay, [failed] { failed("refused"); });
    session = MakeNewSession();
    Save();
    PartnerClock::CallLater(troubles.delay, std::move(cleared));
}

// Asks the player for their consent, either for all services at once or for each of them, and saves the answers. Like the real
// platform, this opens the screen after the function has returned.
void ConsentPlatform::Ask(bool asksForEachService, Answer answer) {
    MainThreadDispatcher::Enqueue([this, asksForEachService, answer = std::move(answer)] {
        PartnerScreen::Open<ConsentScreen>("ConsentScreen")
            .Ask(session.consents, asksForEachService, [this, answer](const UserResponse& response) {
                session.isAnswered = true;
                session.consents = response.consents;
                Save();
                answer(response);
            });
    });
}

// Accepts or rejects all services. In countries where players needn't be asked, the game accepts everything for them. That
// isn't saved as the player's answer, so they are still asked when they travel to a country where it is necessary.
void ConsentPlatform::AnswerAll(bool isGranted) {
    session.isAnswered = IsConsentRequired() || ConsentTroubles::Get().hasUnknownRegion;
    for (ServiceConsent& consent : session.consents) consent.status = isGranted || consent.isEssential;
    Save();
}

void ConsentPlatform::GetTcfString(std::function<void(const std::string& consent)> answer) const {
    std::string bits;
    for (const ServiceConsent& consent : session.consents) bits += consent.status ? '1' : '0';
    MainThreadDispatcher::Enqueue([answer = std::move(answer), bits] { answer("C" + Engine::ToBase64(bits)); });
}

}  // namespace Services
