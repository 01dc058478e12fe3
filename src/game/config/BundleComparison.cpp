#include <map>
#include <string>

#include <fmt/format.h>

#include "engine/core/Enum.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {
namespace {

// Compares the contents of a purchased bundle on the server with those in the game's configuration, and logs each difference.
class Comparison {
public:
    explicit Comparison(const Bundle& server) : server(server) {}

    // Compares the number of each good, such as power-ups. Leaves out gold if the player was promised another amount than in the
    // bundle. The log says "different GoodType: only Server has Gold", or "different Values for Gold: Server 10, Local 20".
    void CompareGoods(const Bundle& local, bool withGold) {
        for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
            if (type == GoodType::Gold && !withGold) continue;
            Compare(server.goods, local.goods, type,
                    {.keyType = "GoodType", .key = std::string(name), .counted = std::string(name)});
        }
    }

    // Compares the souvenirs (collectables) in both bundles: first by city, then by the index of each souvenir. The log says, for
    // example, "different collectables on world 2 at 5: only Server has 5".
    void CompareCollectables(const Bundle& local) {
        for (const int cityId : JoinKeys(server.collectables, local.collectables)) {
            const auto ofServer = server.collectables.find(cityId), ofLocal = local.collectables.find(cityId);
            const bool isOnServer = ofServer != server.collectables.end(), isLocal = ofLocal != local.collectables.end();
            if (!isOnServer || !isLocal) {
                LogOnlyOneHas(isOnServer ? "Server" : "Local", "collectable worlds", std::to_string(cityId));
                continue;
            }
            const auto& serverCounts = ofServer->second.collectables;
            const auto& localCounts = ofLocal->second.collectables;
            for (const int index : JoinKeys(serverCounts, localCounts)) {
                const std::string souvenir = fmt::format("collectables on world {} at {}", cityId, index);
                Compare(serverCounts, localCounts, index, {.keyType = souvenir, .key = std::to_string(index), .counted = souvenir});
            }
        }
    }

private:
    struct Names {   // for the log: what the key is, the key itself, and what is counted
        std::string keyType, key, counted;
    };

    // Returns the keys of both maps, without duplicates.
    template <class Map>
    static std::vector<int> JoinKeys(const Map& first, const Map& second) {
        std::vector<int> keys;
        for (auto& [key, value] : first) keys.push_back(key);
        for (auto& [key, value] : second) {
            if (!first.contains(key)) keys.push_back(key);
        }
        return keys;
    }

    // Logs a difference if only one side has this key, or if the counts differ. `names` describes the key and the count in the log.
    template <class Key>
    void Compare(const std::map<Key, int>& serverCounts, const std::map<Key, int>& localCounts, Key key, const Names& names) {
        const auto onServer = serverCounts.find(key), local = localCounts.find(key);
        const bool isOnServer = onServer != serverCounts.end(), isLocal = local != localCounts.end();
        if (isOnServer != isLocal) {
            LogOnlyOneHas(isOnServer ? "Server" : "Local", names.keyType, names.key);
        } else if (isOnServer && onServer->second != local->second) {
            Log(fmt::format("ComparedBundles '{}' have different Values for {}: Server {}, Local {}", server.id,
                            names.counted, onServer->second, local->second));
        }
    }
    void LogOnlyOneHas(const char* owner, const std::string& kind, const std::string& key) {
        Log(fmt::format("ComparedBundles '{}' have different {}: only {} has {}", server.id, kind, owner, key));
    }
    static void Log(const std::string& message) { Logger::Log(Logger::LogCode::ServerBundleComparison, message); }

    const Bundle& server;
};

}  // namespace

// Returns what the player gets for a purchase in the phone's store. That is the game's own bundle with the same id. The server's
// bundle is only compared with it, and differences are logged. `promisedGold` replaces the gold in the bundle, unless it is 0.
Bundle GameConfigurationWrapper::GetLocalBundleFor(const Bundle& serverBundle, int promisedGold) {
    auto local = GetBundleById(serverBundle.id);
    if (!local) {
        Logger::Log(Logger::LogCode::ServerBundleComparison, "Can't find bundle in config: " + serverBundle.id);
        return serverBundle;
    }
    Bundle granted = local->CopyWithoutRandomizer();   // its contents are final: they won't be replaced by random ones
    if (promisedGold != 0) granted.goods[GoodType::Gold] = promisedGold;

    Comparison comparison(serverBundle);
    comparison.CompareGoods(granted, /*withGold=*/promisedGold == 0);
    comparison.CompareCollectables(granted);
    return granted;
}

}  // namespace Corvex
