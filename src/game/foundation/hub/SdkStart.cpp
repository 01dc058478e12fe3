#include "game/foundation/hub/SdkStart.h"

#include "engine/core/Barrier.h"
#include "engine/core/JsonRecord.h"

namespace Corvex {
namespace {

void AddCategory(const std::string& prefix, int level) {}

}  // namespace

void StartSdk() {}

void AddSdkLogLevels(const std::string& data) {
    constexpr std::string_view where = "in the log levels of the configuration";
    Engine::Guard([&] {
        const auto levels = Engine::Json::parse(data);
        for (auto& [prefix, level] : Engine::CheckType(levels, Engine::Json::value_t::object).items()) {
            Engine::Guard([&] { AddCategory(prefix, Engine::FromJson<int>(level)); }, where);
        }
    }, where);
}

}  // namespace Corvex
