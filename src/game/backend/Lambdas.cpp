#include "game/backend/Lambdas.h"

#include <map>

#include "engine/core/JsonRecord.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

// Reads the path of each backend function from the game's settings. Each field of Lambdas has the name of its function.
Lambdas Lambdas::CreateFromJson(const Engine::Json& data) {
    std::map<std::string, std::string, std::less<>> paths;
    const auto table = Engine::FromJson<Table>(data);
    for (auto& [name, path] : table.Lambda) paths.insert_or_assign(name, path);
    Lambdas lambdas;
    Engine::ForEachField(lambdas, [&](std::string_view name, std::string& path) {
        const auto found = paths.find(name);
        if (found == paths.end()) throw Engine::JsonError(fmt::format("no path for the function {}", name));
        path = found->second;
    });
    lambdas.CheckValidation();
    return lambdas;
}

// Logs a warning for each function that has no path.
void Lambdas::CheckValidation() const {
    Engine::ForEachField(*this, [](std::string_view name, const std::string& path) {
        const bool isBlank = path.find_first_not_of(" \t\r\n") == path.npos;
        Assertions::Assert::IsFalse(isBlank, fmt::format("string.IsNullOrEmpty({})", name));
    });
}

}  // namespace Corvex
