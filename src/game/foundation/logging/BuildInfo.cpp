#include "game/foundation/logging/BuildInfo.h"

#include <optional>

#include "engine/platform/Resources.h"
#include "game/foundation/extensions/JsonDataExtension.h"

namespace Corvex {
namespace {

const std::optional<std::string>& GetManifest() {
    static const auto manifest = Engine::Resources::ReadText("Data/build.json");
    return manifest;
}

}  // namespace

bool BuildInfo::HasCloudBuildInfo() { return GetManifest().has_value(); }

// Returns the number of the build, followed by the id of its commit.
std::string BuildInfo::GetCloudBuildInfo() {
    using Extension::JsonDataExtension;
    const auto manifest = Engine::Json::parse(GetManifest().value_or(""), nullptr, /*allow_exceptions=*/false);
    return JsonDataExtension::GetStringValue(manifest, "buildNumber").value_or("") +
           JsonDataExtension::GetStringValue(manifest, "scmCommitId").value_or("");
}

}  // namespace Corvex
