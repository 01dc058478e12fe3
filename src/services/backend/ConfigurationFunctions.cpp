#include <map>
#include <string>

#include "game/config/documents/Encryption.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/Backend.h"
#include "services/backend/BackendContent.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"
#include "services/tournaments/PlayerTournaments.h"

// Sends the game its configuration, including the parts that depend on the player.
namespace Services {
namespace {

using Engine::Json;
using Engine::ToJson;

// Returns a configuration document that belongs to the game, for example "adsConfiguration". Documents are cached, because the game
// asks for them after each level.
const Json& GetBuiltIn(const std::string& name) {
    static std::map<std::string, Json> documents;
    const auto found = documents.find(name);
    if (found != documents.end()) return found->second;
    return documents[name] = Corvex::Encryption::GetCheckedJsonData(name).value();
}

// Returns the player's group in each experiment. Players stay in their group as long as it exists.
Corvex::ExperimentConfigurationWrapper GetExperiments(Account& account) {
    Corvex::ExperimentConfigurationWrapper running;
    for (const auto& plan : BackendContent::Get().experiments) {
        std::string& savedGroup = account.experimentGroups[plan.experimentName];
        const auto* group = plan.Find(savedGroup);
        if (!group) group = &plan.Draw();
        savedGroup = group->experimentGroup;
        running.experiments.push_back({plan.experimentName, savedGroup, group->configurationDelta});
    }
    return running;
}

// Returns the highest price that the player has ever paid, rounded up to whole dollars. It is part of their saved state.
int GetHighestPrice(const Account& account) {
    static const Json::json_pointer path("/segmentation/maxTier");
    const Json price = account.userData.is_object() ? account.userData.value(path, Json()) : Json();
    return price.is_number_integer() ? price.get<int>() : 0;
}

// Returns the configuration for the caller: the one that is built in, with the settings that depend on the player or the date.
const BackendFunction getConfiguration("GetConfiguration", [](BackendCall& call) -> Json {
    Json gameConfiguration = GetBuiltIn("gameConfiguration");
    gameConfiguration.update({{"myLinkedCognitoId", call.accountId},
                              {"country", GetCountry()},
                              {"tournaments", ToJson(GetTournaments(call))},
                              {"clubProfile", call.account.clubId.empty() ? Json() : GetOwnProfile(call)}});
    // With this, the player's new phone knows that they have paid, and shows no ads.
    gameConfiguration["ui"]["shopPopup"]["tier"] = GetHighestPrice(call.account);
    // Without the time, the reply stays the same for a day. The game asks after each level, and only reads a reply that is new.
    const std::int64_t today = GetServerTime() / day * day;
    const BackendContent& content = BackendContent::Get();
    return {{"gameConfiguration", std::move(gameConfiguration)},
            {"adsConfiguration", GetBuiltIn("adsConfiguration")},
            {"experimentConfiguration", ToJson(GetExperiments(call.account), Engine::JsonFields::WithoutDefaults)},
            {"localNotificationConfiguration", {{"localNotifications", ToJson(content.localNotifications)}}},
            {"tileSetEventConfiguration", {{"creationDate", today}, {"currentPool", ToJson(content.tileSetEvents)}}}};
});

}  // namespace
}  // namespace Services
