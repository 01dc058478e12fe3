#include "services/backend/BackendContent.h"

#include <algorithm>
#include <numeric>

#include "engine/core/AuthoredJson.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/platform/Resources.h"
#include "game/device/LocalizationInitializer.h"

namespace Services {
namespace {

// Reads and merges all files in assets/backend, and collects the mistakes in them.
Engine::AuthoredJson Read() {
    Engine::AuthoredJson authored;
    for (const std::string& path : Engine::Resources::List("backend", ".json")) {
        authored.Read("assets/" + path, *Engine::Resources::ReadText(path));
    }
    authored.Check(Engine::GetJsonType<BackendContent>());
    return authored;
}

}  // namespace

const BackendContent& BackendContent::Get() {
    static const auto content = Engine::FromJson<BackendContent>(Read().Get());
    return content;
}

// Returns the short conversations ("exchanges") that club members can have on an occasion, in the player's language or in English.
const std::vector<Exchange>& BackendContent::GetExchanges(Occasion occasion) const {
    static const std::vector<Exchange> none;
    const auto translated = translatedExchanges.find(Corvex::LocalizationInitializer::GetCurrentLanguage());
    const Exchanges& inPlayersLanguage = translated != translatedExchanges.end() ? translated->second : exchanges;
    const auto found = inPlayersLanguage.find(occasion);
    return found != inPlayersLanguage.end() ? found->second : none;
}

std::vector<std::string> BackendContent::FindMistakes() { return Read().GetMistakes(); }

// Chooses a random group of an experiment for a player. Groups with a larger `share` are chosen more often.
const BackendContent::ExperimentPlan::Group& BackendContent::ExperimentPlan::Draw() const {
    const auto add = [](int sum, const Group& group) { return sum + group.share; };
    const int sumOfShares = std::accumulate(groups.begin(), groups.end(), 0, add);
    int place = Engine::Random::Range(0, sumOfShares);   // at most sumOfShares - 1
    auto drawn = groups.begin();
    while (place >= drawn->share) {
        place -= drawn->share;
        ++drawn;
    }
    return *drawn;
}

const BackendContent::ExperimentPlan::Group* BackendContent::ExperimentPlan::Find(const std::string& name) const {
    const auto found = std::ranges::find(groups, name, &Group::experimentGroup);
    return found != groups.end() ? &*found : nullptr;
}

}  // namespace Services
