#include <map>
#include <optional>
#include <string>

#include "game/config/documents/Encryption.h"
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

// The parts of the configuration that depend on the player or the date. All other parts are the same in every reply.
struct OwnParts {
    Json settingsOfPlayer;   // replace the built-in ones
    Json experimentsOfPlayer;
    int highestPrice = 0;     // with this, the player's new phone knows that they have paid, and shows no ads
    std::int64_t today = 0;   // midnight, in Unix milliseconds

    bool operator==(const OwnParts&) const = default;

    // Returns the complete configuration for the game: the one that is built in, changed for this player.
    Json MakeConfiguration() const {
        Json gameConfiguration = GetBuiltIn("gameConfiguration");
        gameConfiguration.update(settingsOfPlayer);
        gameConfiguration["ui"]["shopPopup"]["tier"] = highestPrice;
        const BackendContent& content = BackendContent::Get();
        return {{"gameConfiguration", std::move(gameConfiguration)},
                {"adsConfiguration", GetBuiltIn("adsConfiguration")},
                {"experimentConfiguration", experimentsOfPlayer},
                {"localNotificationConfiguration", {{"localNotifications", ToJson(content.localNotifications)}}},
                // The exact time would make each reply different, so that no reply could be reused.
                {"tileSetEventConfiguration",
                 {{"creationDate", today}, {"currentPool", ToJson(content.tileSetEvents)}}}};
    }
};

// Returns the configuration for the caller. Packing it is slow, so this reuses the last reply if the configuration hasn't changed.
const BackendFunction getConfiguration("GetConfiguration", [](BackendCall& call) -> Json {
    const auto today = std::chrono::floor<std::chrono::days>(GetServerDate());
    OwnParts own = {.settingsOfPlayer = {{"myLinkedCognitoId", call.accountId},
                                         {"country", GetCountry()},
                                         {"tournaments", ToJson(GetTournaments(call))},
                                         {"clubProfile", call.account.clubId.empty() ? Json() : GetOwnProfile(call)}},
                    .experimentsOfPlayer = ToJson(GetExperiments(call.account), Engine::JsonFields::WithoutDefaults),
                    .highestPrice = GetHighestPrice(call.account),
                    .today = std::chrono::milliseconds(today.time_since_epoch()).count()};
    static std::optional<OwnParts> last;
    static std::string packed;
    if (last != own) {
        packed = BackendFunction::Pack({{"result", own.MakeConfiguration()}});
        last = std::move(own);
    }
    call.packed = packed;
    return {};
});

}  // namespace
}  // namespace Services
