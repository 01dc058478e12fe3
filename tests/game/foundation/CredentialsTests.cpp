#include <gtest/gtest.h>

#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "game/backend/Lambdas.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/foundation/credentials/CredentialsObject.h"

namespace Corvex {

using Engine::Json;

namespace {

// Returns a complete set of credentials with these changes.
Json MakeCredentials(std::vector<std::pair<std::string, Json>> changes) {
    Json list = Json::array();
    const auto add = [&](const std::string& key, const Json& value) {
        list.push_back({{"CredentialKey", key}, {"CredentialValue", value}});
    };
    JsonCredentials all;
    Engine::ForEachField(all, [&]<class Field>(std::string_view name, Field&) {
        add(std::string(name), std::same_as<Field, std::string> ? Json("some " + std::string(name)) : Json::object());
    });
    for (auto& [key, value] : changes) add(key, value);
    return {{"Credentials", list}};
}

}  // namespace

TEST(JsonCredentials, NamesOfCredentialsAreCaseInsensitive) {
    const auto credentials = JsonCredentials::CreateFromJson(MakeCredentials({
        {"CLOUDFRONTAPIURL", "host.example"},
        {"facebookappid", {{"a", 1}}},
        {"AdjustDefault", R"({"appToken": "token", "platforms": {"android": {"appSecret": {"info1": 5}}}})"},
        {"DeploymentStage", "PRODUCTION"},
    }));
    EXPECT_EQ(credentials.cloudfrontApiUrl, "host.example");
    EXPECT_EQ(credentials.facebookAppId, R"({"a":1})");
    EXPECT_EQ(credentials.adjustDefault.appToken, "token");
    EXPECT_EQ(credentials.adjustDefault.platforms.android.appSecret.info1, 5);
    EXPECT_TRUE(credentials.IsProduction());
    EXPECT_EQ(credentials.engineProjectId, "some engineProjectId");
}

TEST(JsonCredentials, EmptyHostSelectsTheBuiltInBackend) {
    const auto credentials = JsonCredentials::CreateFromJson(MakeCredentials({{"CloudfrontApiUrl", ""}}));
    EXPECT_EQ(credentials.cloudfrontApiUrl, JsonCredentials::simulatedHost);
}

TEST(JsonCredentials, MissingCredentialThrows) {
    EXPECT_THROW(JsonCredentials::CreateFromJson({{"Credentials", Json::array()}}), Engine::JsonError);
    EXPECT_THROW(JsonCredentials::CreateFromJson(MakeCredentials({})).GetDeployment(), std::runtime_error);
}

TEST(Lambdas, MissingLambdaFunctionThrows) {
    const Json table = {{"Lambda", {{{"FunctionName", "SyncUser"}, {"FunctionPath", "user/sync"}}}}};
    EXPECT_THROW(Lambdas::CreateFromJson(table), Engine::JsonError);
}

TEST(PlayerIdHelper, StoredPlayerIdIsPreferredToTheDeviceId) {
    auto& helper = Engine::SceneObject::Create("Hub").AddComponent<PlayerIdHelper>();
    EXPECT_TRUE(helper.IsUsingOrbix());
    const std::string pool = helper.GetIdentityPoolId(), device = helper.GetPlayerId();
    Engine::Preferences::SetText(pool + ':' + pool, "stored");
    EXPECT_EQ(helper.GetPlayerId(), "stored");
    EXPECT_FALSE(helper.IsUsingOrbix());
    helper.ClearPlayerId();
    EXPECT_EQ(helper.GetPlayerId(), device);
}

}  // namespace Corvex
