#include <map>
#include <string>

#include "engine/core/Clock.h"
#include "game/config/documents/Encryption.h"
#include "services/backend/Backend.h"
#include "services/backend/BackendContent.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"
#include "services/tournaments/PlayerTournaments.h"

// The documents that tune the game, for this player.
namespace Services {
namespace {

using Engine::Json;
using Engine::ToJson;

const Json& GetBuiltIn(const std::string& name) {   // read once: players ask after each level
    static std::map<std::string, Json> documents;
    const auto found = documents.find(name);
    if (found != documents.end()) return found->second;
    return documents[name] = Corvex::Encryption::GetCheckedJsonData(name).value();
}

// Who is in a group stays there, as long as the group does.
Corvex::ExperimentConfigurationWrapper GetExperiments(Account& account) {
    Corvex::ExperimentConfigurationWrapper running;
    for (const auto& plan : BackendContent::Get().experiments) {
        std::string& name = account.experimentGroups[plan.experimentName];
        const auto* group = plan.Find(name);
        if (!group) group = &plan.Draw();
        name = group->experimentGroup;
        running.experiments.push_back({plan.experimentName, name, group->configurationDelta});
    }
    return running;
}

const BackendFunction getConfiguration("GetConfiguration", [](BackendCall& call) -> Json {
    Json game = GetBuiltIn("gameConfiguration");
    game["myLinkedCognitoId"] = call.accountId;
    game["country"] = GetCountry();
    game["tournaments"] = ToJson(GetTournaments(call));
    game["clubProfile"] = call.account.clubId.empty() ? Json() : GetOwnProfile(call);

    const auto today = std::chrono::floor<std::chrono::days>(Engine::Clock::GetUtc());
    const std::int64_t creationDate = std::chrono::milliseconds(today.time_since_epoch()).count();
    const BackendContent& content = BackendContent::Get();
    return {{"gameConfiguration", std::move(game)},
            {"adsConfiguration", GetBuiltIn("adsConfiguration")},
            {"experimentConfiguration", ToJson(GetExperiments(call.account), Engine::JsonFields::WithoutDefaults)},
            {"localNotificationConfiguration", {{"localNotifications", ToJson(content.localNotifications)}}},
            {"tileSetEventConfiguration",
             {{"creationDate", creationDate}, {"currentPool", ToJson(content.tileSetEvents)}}}};
});

}  // namespace
}  // namespace Services
