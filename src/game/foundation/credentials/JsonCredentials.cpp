#include "game/foundation/credentials/JsonCredentials.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {
namespace {

using Assertions::Assert;

}  // namespace

// Reads a list of keys and values into the fields with the same names. Values that aren't plain texts are JSON within a text.
// Without a backend, the game uses the simulated one in its own program.
JsonCredentials JsonCredentials::CreateFromJson(const Engine::Json& data) {
    std::map<std::string, Engine::Json> values;
    for (const Engine::Json& entry : Engine::CheckType(data.at("Credentials"), Engine::Json::value_t::array)) {
        values.insert_or_assign(Engine::ToLower(entry.at("CredentialKey").get<std::string>()), entry.at("CredentialValue"));
    }
    JsonCredentials credentials;
    Engine::ForEachField(credentials, [&]<class Field>(std::string_view name, Field& field) {
        const auto found = values.find(Engine::ToLower(name));
        if (found == values.end()) throw Engine::JsonError(fmt::format("the credential {} is missing", name));
        const Engine::Json& value = found->second;
        if constexpr (std::same_as<Field, std::string>) {
            field = value.is_string() ? value.get<std::string>() : value.dump();
        } else {
            Engine::ReadJson(value.is_string() ? Engine::Json::parse(value.get<std::string>()) : value, field);
        }
    });
    if (credentials.cloudfrontApiUrl.empty()) credentials.cloudfrontApiUrl = simulatedHost;
    credentials.CheckValidation();
    return credentials;
}

// Reports each credential that is empty.
void JsonCredentials::CheckValidation() const {
    Engine::ForEachField(*this, []<class Field>(std::string_view name, const Field& field) {
        if constexpr (std::same_as<Field, std::string>) {
            Assert::IsFalse(field.empty(), fmt::format("string.IsNullOrEmpty({})", name));
        }
    });
}

// Tells whether this build is for developers or for players.
DeploymentStage JsonCredentials::GetDeployment() const {
    static constexpr std::pair<std::string_view, DeploymentStage> stages[] = {
        {"private", DeploymentStage::Private},
        {"develop", DeploymentStage::Develop},
        {"production", DeploymentStage::Production},
    };
    for (auto& [name, stage] : stages) {
        if (Engine::ToLower(deploymentStage) == name) return stage;
    }
    throw std::runtime_error("no such deployment stage: " + deploymentStage);
}

}  // namespace Corvex
