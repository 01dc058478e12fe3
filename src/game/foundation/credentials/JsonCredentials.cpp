#include "game/foundation/credentials/JsonCredentials.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {
namespace {

using Assertions::Assert;

// Returns the credentials in a file by their keys, in lower case. The file contains a list such as
// {"Credentials": [{"CredentialKey": "DeploymentStage", "CredentialValue": "develop"}]}.
std::map<std::string, Engine::Json> ListValues(const Engine::Json& data) {
    std::map<std::string, Engine::Json> values;
    for (const Engine::Json& entry : Engine::CheckType(data.at("Credentials"), Engine::Json::value_t::array)) {
        values.insert_or_assign(Engine::ToLower(entry.at("CredentialKey").get<std::string>()), entry.at("CredentialValue"));
    }
    return values;
}

void ReadValue(const Engine::Json& value, std::string& field) {
    field = value.is_string() ? value.get<std::string>() : value.dump();
}

// Reads a credential that has several parts. Its value is a JSON object, or a text that contains one.
template <class Record>
void ReadValue(const Engine::Json& value, Record& field) {
    Engine::ReadJson(value.is_string() ? Engine::Json::parse(value.get<std::string>()) : value, field);
}

}  // namespace

// Reads the ids and addresses with which the game uses other services, such as Facebook and its own backend.
JsonCredentials JsonCredentials::CreateFromJson(const Engine::Json& data) {
    const auto values = ListValues(data);
    JsonCredentials credentials;
    Engine::ForEachField(credentials, [&](std::string_view name, auto& field) {   // each field is called like its credential
        const auto found = values.find(Engine::ToLower(name));
        if (found == values.end()) throw Engine::JsonError(fmt::format("the credential {} is missing", name));
        ReadValue(found->second, field);
    });
    // Without the address of a backend, the game uses a simulated one, which is part of this program.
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
