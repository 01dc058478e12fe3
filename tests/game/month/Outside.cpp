#include "game/month/Outside.h"

#include <fmt/format.h>

#include "engine/platform/Resources.h"
#include "engine/platform/WebRequest.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/CompressionWrapper.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ContentCatalog.h"
#include "game/content/Package.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/LoginTroubles.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/backend/Backend.h"
#include "services/content/ContentHost.h"
#include "services/identity/IdentityServices.h"

namespace Corvex {
namespace {

using Engine::Json;
using Engine::WebAnswer;

// A new version of a city's data, in its own package.
struct Edition {
    int number = 0;
    std::string city;
    static inline std::map<std::string, std::string> packages;   // the packages of all editions, by path

    std::string Pack(const ContentCatalog& catalog) const {
        const std::string file = "worlds/" + catalog.entries.at(CityAddressable(city).GetCityDataAssetAddress()).asset + ".json";
        return Package::Pack({{file, Engine::Resources::ReadText(file).value() + std::string(number, ' ')}});
    }
    void AddTo(ContentCatalog& catalog) const {
        const std::string package = Pack(catalog), hash = Package::GetHashOf(package);
        packages["packages/edition-" + hash] = package;
        catalog.packages["edition"] = {hash, std::int64_t(package.size()), 1'000'000};
        catalog.entries.at(CityAddressable(city).GetCityDataAssetAddress()).packages = {"edition"};
        catalog.entries.at(CityAddressable(city).GetAddress()).packages.push_back("edition");
    }
} edition;

// Answers like the normal content server, except for the changed catalog and its new packages.
WebAnswer Answer(const Engine::WebRequest& request, const std::string& path) {
    const bool isHash = path == "catalog_v1.hash", isCatalog = isHash || path == "catalog_v1.json";
    const auto package = Edition::packages.find(path);
    const bool isOurs = edition.number > 0 && (isCatalog || package != Edition::packages.end());
    WebAnswer answer = Services::ContentHost::Answer(request, isOurs ? "catalog_v1.json" : path);
    if (!isOurs || answer.status != 200) return answer;
    ContentCatalog catalog = ContentCatalog::Read(answer.Read(0, answer.GetSize()));
    answer.file.clear();
    if (!isCatalog) {
        answer.body = package->second;
        return answer;
    }
    edition.AddTo(catalog);
    answer.body = isHash ? Package::GetHashOf(catalog.Write()) : catalog.Write();
    return answer;
}

// --- Changes of the game's configuration

Services::BackendFunction::Body configurationOfGame = nullptr;
int configurationNumber = 0;   // 0 for the original configuration
std::int64_t lastCityFrom = 0;
std::function<void(Json& game)> changeByTest;

// Changes prices, landmarks and the minimum level for clubs, and removes some events. The changes depend on
// `configurationNumber`. If it is divisible by 3, the configuration stays as it is.
void Change(Json& game) {
    const int kind = configurationNumber % 3;
    for (Json& product : game["products"]) {
        for (const char* key : {"gold", "discountedGold"}) {
            const int price = product["price"].value(key, 0);
            if (price > 0) product["price"][key] = price * (4 + kind) / 4;
        }
    }
    for (Json& city : game["contentContainer"]["cities"]) {
        for (Json& landmark : city["landmarks"]) landmark["starsNeeded"] = landmark["starsNeeded"].get<int>() - 3 * kind;
    }
    game["clubMinLevelIndex"] = game["clubMinLevelIndex"].get<int>() + 30 * kind;
    Json kept = Json::array();
    int number = 0;
    for (Json& event : game["events"]) {
        if (kind == 0 || ++number % 5 != kind) kept.push_back(std::move(event));
    }
    game["events"] = std::move(kept);
}

Json AnswerConfiguration(Services::BackendCall& call) {
    Json reply = configurationOfGame(call);
    Json& game = reply["gameConfiguration"];
    Change(game);
    if (lastCityFrom > 0) game["contentContainer"]["cities"].back()["releaseTimestamp"] = lastCityFrom;
    if (changeByTest) changeByTest(game);
    return reply;
}

}  // namespace

void Outside::Install() {
    Engine::WebRequest::Serve(fmt::format("https://{}/content/", JsonCredentials::simulatedHost), Answer);
    auto& function = Services::BackendFunction::GetAll().at("GetConfiguration");
    if (function != AnswerConfiguration) configurationOfGame = std::exchange(function, AnswerConfiguration);
}

void Outside::PublishContent() {
    const std::string city = GetConfiguration().GetSelectedCityName();
    if (!city.empty()) edition = {edition.number + 1, city};   // the name is empty after the last city
}

void Outside::PublishConfiguration() { ++configurationNumber; }
void Outside::HoldBackLastCity(Engine::UtcTime release) { lastCityFrom = Extension::DateTimeExtension::ToUnixMS(release); }

void Outside::ChangeConfiguration(std::function<void(Json& game)> change) { changeByTest = std::move(change); }

void Outside::PlayOnAnotherPhone() {
    Services::BackendStore& store = Services::Backend::instance->GetStore();
    for (auto& [id, account] : store.state.accounts) {
        if (!account.userData.is_object()) continue;
        account.userData["gold"] = 12345;
        account.lastIdentity = "another phone";
    }
    store.Save();
}

void Outside::FoundClub() {
    const auto enter = [](const Clubs::PrivateClubProfile& club) {
        GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
    };
    DataFramework::Get<AWSCognitoLambda>()->CreateClub(
        {.clubName = "Night Owls", .clubMotto = "Late, but together", .clubIsPublic = true}, {.onResult = enter});
}

void Outside::SetConnection(Connection connection) {
    const bool isSlow = connection == Connection::Slow;
    const double delay = isSlow ? 3 : BackendTroubles().delay;
    BackendTroubles::Get() = {.delay = delay, .hasty = isSlow ? 0.3f : 0};
    LoginTroubles::Get() = {.delay = delay, .areRevoked = LoginTroubles::Get().areRevoked};   // logins stay revoked
    StoreTroubles::Get() = {.answerAfter = isSlow ? delay : StoreTroubles().answerAfter};
    auto& maker = Services::IdentityServices::Get();
    maker.logins.simulatedTroubles.delay = maker.moderation.simulatedTroubles.delay = delay;
}

}  // namespace Corvex
