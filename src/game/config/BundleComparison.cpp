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

    // The player has bought a bundle. Its contents on the server may differ from those in the game's own configuration (`local`).
    // Compares how many goods of each type both contain, such as power-ups. `withGold` is false for the piggy bank: its gold
    // differs each time.
    void CompareGoods(const Bundle& local, bool withGold) {
        for (const auto& [type, enumName] : Engine::GetEnumNames<GoodType>()) {
            if (type == GoodType::Gold && !withGold) continue;
            // The log says "different GoodType: only Server has Gold", or "different Values for Gold: Server 10, Local 20".
            const std::string name(enumName);
            Compare(server.goods, local.goods, type, {.keyType = "GoodType", .key = name, .counted = name});
        }
    }

    // The player has bought a bundle. Its contents on the server may differ from those in the game's own configuration (`local`).
    // Compares the souvenirs (collectables) in both. Each souvenir belongs to a city (world).
    void CompareCollectables(const Bundle& local) {
        for (const int cityId : JoinKeys(server.collectables, local.collectables)) {
            const bool isOnServer = server.collectables.contains(cityId), isLocal = local.collectables.contains(cityId);
            if (isOnServer && isLocal) {
                CompareSouvenirs(cityId, server.collectables.at(cityId).collectables, local.collectables.at(cityId).collectables);
            } else {
                LogOnlyOneHas(isOnServer ? "Server" : "Local", "collectable worlds", std::to_string(cityId));
            }
        }
    }

private:
    struct Names {   // for the log: what the key is, the key itself, and what is counted
        std::string keyType, key, counted;
    };

    // Compares how often two bundles contain each souvenir of a city. The keys of the maps are the numbers of the souvenirs.
    void CompareSouvenirs(int cityId, const std::map<int, int>& serverCounts, const std::map<int, int>& localCounts) {
        for (const int index : JoinKeys(serverCounts, localCounts)) {
            // If only the server has souvenir 5, the log says "different collectables on world 2 at 5: only Server has 5". If the
            // counts differ, it says "different Values for collectables on world 2 at 5: Server 1, Local 3".
            const std::string souvenir = fmt::format("collectables on world {} at {}", cityId, index);
            Compare(serverCounts, localCounts, index, {.keyType = souvenir, .key = std::to_string(index), .counted = souvenir});
        }
    }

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

// Returns what the player gets for a purchase with real money. `serverBundle` is what they have bought, according to the server.
// But the game also knows the contents of this bundle, and trusts its own list. Differences are only logged.
//
// `promisedGold` is 0, except for the piggy bank. Then it is the gold that the player has collected there.
Bundle GameConfigurationWrapper::GetLocalBundleFor(const Bundle& serverBundle, int promisedGold) {
    auto local = GetBundleById(serverBundle.id);
    if (!local) {
        Logger::Log(Logger::LogCode::ServerBundleComparison, "Can't find bundle in config: " + serverBundle.id);
        return serverBundle;
    }
    // Some gifts are filled with random goods when the player opens them. The copy keeps the goods that the player has bought.
    Bundle granted = local->CopyWithoutRandomizer();
    const bool isPiggyBank = promisedGold != 0;
    if (isPiggyBank) granted.goods[GoodType::Gold] = promisedGold;

    Comparison comparison(serverBundle);
    comparison.CompareGoods(granted, /*withGold=*/!isPiggyBank);   // a different amount in the piggy bank is no mistake
    comparison.CompareCollectables(granted);
    return granted;
}

}  // namespace Corvex
