#include "game/month/Outside.h"

#include <fmt/format.h>

#include "engine/platform/Resources.h"
#include "engine/platform/WebRequest.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ContentCatalog.h"
#include "game/content/Package.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/backend/BackendState.h"
#include "services/content/ContentHost.h"

namespace Corvex {
namespace {

using Engine::WebAnswer;

// A new edition of a city's data, in a package of its own.
struct Edition {
    int number = 0;
    std::string city;
    static inline std::map<std::string, std::string> packages;   // of all editions, by their paths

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

// The host's own answers, but for the catalog and what only that has.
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

}  // namespace

void Outside::Open() { Engine::WebRequest::Serve(fmt::format("https://{}/content/", JsonCredentials::hostWithin), Answer); }

void Outside::PublishContent() {
    const std::string city = GetConfiguration().GetSelectedCityName();
    if (!city.empty()) edition = {edition.number + 1, city};   // none behind the last one
}

void Outside::PlayOnAnotherPhone() {
    Services::BackendStore store;
    const auto turn = store.Open();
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
    DataFramework::Get<AWSCognitoLambda>()->CreateClub({.clubName = "Night Owls", .clubMotto = "Late, but together", .clubIsPublic = true},
                                                       {.onResult = enter});
}

}  // namespace Corvex
