#include <map>
#include <string>

#include <fmt/format.h>

#include "engine/core/Enum.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {
namespace {

class Comparison {
public:
    explicit Comparison(const Bundle& server) : server(server) {}

    void CompareGoods(const Bundle& local, bool withGold) {
        for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
            if (type == GoodType::Gold && !withGold) continue;
            Compare(server.goods, local.goods, type,
                    {.kind = "GoodType", .what = std::string(name), .key = std::string(name)});
        }
    }

    void CompareCollectables(const Bundle& local) {
        for (const int world : JoinKeys(server.collectables, local.collectables)) {
            const auto ofServer = server.collectables.find(world), ofLocal = local.collectables.find(world);
            if (ofServer == server.collectables.end() || ofLocal == local.collectables.end()) {
                LogMissing("collectable worlds", ofLocal == local.collectables.end(), std::to_string(world));
                continue;
            }
            const auto& [serverCounts] = ofServer->second;
            const auto& [localCounts] = ofLocal->second;
            for (const int index : JoinKeys(serverCounts, localCounts)) {
                const std::string what = fmt::format("collectables on world {} at {}", world, index);
                Compare(serverCounts, localCounts, index, {.kind = what, .what = what, .key = std::to_string(index)});
            }
        }
    }

private:
    struct Names {
        std::string kind, what, key;
    };

    template <class Map>
    static std::vector<int> JoinKeys(const Map& first, const Map& second) {
        std::vector<int> keys;
        for (auto& [key, value] : first) keys.push_back(key);
        for (auto& [key, value] : second) {
            if (!first.contains(key)) keys.push_back(key);
        }
        return keys;
    }

    template <class Key>
    void Compare(const std::map<Key, int>& ofServer, const std::map<Key, int>& ofLocal, Key key, const Names& names) {
        const auto a = ofServer.find(key), b = ofLocal.find(key);
        const bool hasServer = a != ofServer.end(), hasLocal = b != ofLocal.end();
        if (hasServer != hasLocal) {
            LogMissing(names.kind, hasServer, names.key);
        } else if (hasServer && a->second != b->second) {
            Log(fmt::format("ComparedBundles '{}' have different Values for {}: Server {}, Local {}", server.id,
                            names.what, a->second, b->second));
        }
    }
    void LogMissing(const std::string& kind, bool hasServer, const std::string& key) {
        Log(fmt::format("ComparedBundles '{}' have different {}: only {} has {}", server.id, kind,
                        hasServer ? "Server" : "Local", key));
    }
    static void Log(const std::string& message) { Logger::Log(Logger::LogCode::ServerBundleComparison, message); }

    const Bundle& server;
};

}  // namespace

Bundle GameConfigurationWrapper::GetLocalBundleFor(const Bundle& serverBundle, double goldFactor, int promisedGold) {
    auto local = GetBundleById(serverBundle.id);
    if (!local) {
        Logger::Log(Logger::LogCode::ServerBundleComparison, "Can't find bundle in config: " + serverBundle.id);
        return serverBundle;
    }
    Bundle granted = local->UpdatedGoldCopy(goldFactor);
    if (promisedGold != 0) granted.goods[GoodType::Gold] = promisedGold;

    Comparison comparison(serverBundle);
    comparison.CompareGoods(granted, promisedGold == 0);
    comparison.CompareCollectables(granted);
    return granted;
}

}  // namespace Corvex
